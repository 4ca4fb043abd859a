import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'
import { pathToFileURL } from 'node:url'

// The headless shell is first, because it uses a third less processor time.
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome']

/** Returns the browser in CHROMIUM, else one on the PATH, else the one that Playwright installed. */
export function findChromium() {
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)))
  return [process.env.CHROMIUM, ...onPath, chromium.executablePath()].find((file) => file && existsSync(file))
}

const unwanted = [
  // These features start extra processes for each window, which double the processor time of a test.
  'WebUIOmniboxPopup,WebUIOmniboxAimPopup,WebUIOmniboxFullPopup,WebUIReloadButton',
  'PreloadTopChromeWebUI,InitialWebUI,SpareRendererForSitePerProcess',
  // Without this feature, a failed script is never loaded again, as in the web views of current phones.
  'ModuleMapDoNotCacheFailedFetch',
  // Playwright disables these features too, but the argument below overrides its list.
  'AvoidUnnecessaryBeforeUnloadCheckSync,DestroyProfileOnBrowserClose,HttpsUpgrades,PaintHolding',
  'LensOverlay,MediaRouter,OptimizationHints,NetworkTimeServiceQuerying,AimEnabled,Translate',
]

export const launchOptions = () => ({
  executablePath: findChromium(),
  args: ['--disable-gpu', `--disable-features=${unwanted}`],
})

function installChromium() {
  const run = (command, ...given) => execFileSync(command, given, { stdio: 'inherit' })
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    run('apt-get', 'update', '-qq')
    run('apt-get', 'install', '-y', '-qq', 'chromium-headless-shell', 'fonts-noto-cjk')
  } else {
    run('npx', 'playwright', 'install', 'chromium')
  }
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href && !findChromium()) installChromium()
