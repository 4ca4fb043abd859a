import { Uploader } from 'vant/es'
import { onMounted, onUpdated } from 'vue'
import { beside } from '../access/beside'

const say = (element: Element, name: string) => element.setAttribute('aria-label', name)

/** What adds a file and what shows it have names, and a picture opens by key, too. */
beside(Uploader, (uploader) => {
  function complete() {
    const box = uploader.$el as HTMLElement
    box.querySelectorAll('input').forEach((input) => say(input, '上传文件'))
    box.querySelectorAll('.van-uploader__preview-image').forEach((picture) => {
      say(picture, '查看图片')
      picture.setAttribute('role', 'button')
      picture.setAttribute('tabindex', '0')
      picture.querySelector('img')?.setAttribute('alt', '')
    })
  }
  onMounted(complete)
  onUpdated(complete)
})
