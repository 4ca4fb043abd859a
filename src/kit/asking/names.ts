import { Image, Uploader } from 'vant/es'
import { onMounted, onUpdated } from 'vue'
import { extendSetup } from '../accessibility/vantSetup'

const say = (element: Element, name: string) => element.setAttribute('aria-label', name)

/** Empty click listener for a file. Without it, phones pass a tap on the file to its delete button. */
const listen = () => {}

extendSetup(Uploader, (uploader) => {
  function complete() {
    const box = uploader.$el as HTMLElement
    box.querySelectorAll('input').forEach((input) => say(input, '上传文件'))
    for (const file of box.querySelectorAll('.van-uploader__file')) file.addEventListener('click', listen)
  }
  onMounted(complete)
  onUpdated(complete)
})

/** Makes an uploader's pictures accessible. Separate, because they often render after the uploader. */
extendSetup(Image, (image) => {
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
