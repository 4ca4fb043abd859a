import { Image, Uploader } from 'vant/es'
import { onMounted, onUpdated } from 'vue'
import { beside } from '../accessibility/beside'

const say = (element: Element, name: string) => element.setAttribute('aria-label', name)

beside(Uploader, (uploader) => {
  const complete = () =>
    (uploader.$el as HTMLElement).querySelectorAll('input').forEach((input) => say(input, '上传文件'))
  onMounted(complete)
  onUpdated(complete)
})

/** What shows a file has a name, and a picture opens by key, too. It often comes later than its uploader. */
beside(Image, (image) => {
  function complete() {
    const picture = image.$el as HTMLElement
    picture.querySelector('img')?.setAttribute('alt', '')
    if (!picture.matches('.van-uploader__preview-image')) return
    say(picture, '查看图片')
    picture.setAttribute('role', 'button')
    picture.setAttribute('tabindex', '0')
  }
  onMounted(complete)
  onUpdated(complete)
})
