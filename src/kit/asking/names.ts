import { Image, Uploader } from 'vant/es'
import UploaderPreviewItem from 'vant/es/uploader/UploaderPreviewItem'
import { onMounted, onUpdated } from 'vue'
import { extendSetup } from '../accessibility/vantSetup'

const say = (element: Element, name: string) => element.setAttribute('aria-label', name)

extendSetup(Uploader, (uploader) => {
  function complete() {
    const box = uploader.$el as HTMLElement
    box.querySelectorAll('input').forEach((input) => say(input, '上传文件'))
  }
  onMounted(complete)
  onUpdated(complete)
})

/** Empty click listener for a file. Without it, phones pass a tap on the file to its delete button. */
const listen = () => {}

/** Makes a file or picture a button. Its name is the visible text, such as "点击重试" after a failed upload. */
extendSetup(UploaderPreviewItem, (item) => {
  function complete() {
    const preview = item.$el as HTMLElement
    const file = preview.firstElementChild!
    file.addEventListener('click', listen)
    // `innerText` would take longer, because the browser would first have to lay out the screen.
    const texts = preview.querySelectorAll('.van-uploader__file-name, .van-uploader__mask-message')
    say(file, Array.from(texts, (text) => text.textContent).join(' ') || '查看图片')
    file.setAttribute('role', 'button')
    file.setAttribute('tabindex', '0')
  }
  onMounted(complete)
  onUpdated(complete)
})

/** Screen readers skip the picture itself, because the button around it has a name. */
extendSetup(Image, (image) => {
  const complete = () => (image.$el as HTMLElement).querySelector('img')?.setAttribute('alt', '')
  onMounted(complete)
  onUpdated(complete)
})
