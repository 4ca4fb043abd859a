import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'
import { pathToFileURL } from 'node:url'

// Without windows to draw, the first needs a third less of the processor.
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome']

/** The browser named in CHROMIUM, else the one on the PATH, else the one that the test tool has fetched. */
export function findChromium() {
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)))
  return [process.env.CHROMIUM, ...onPath, chromium.executablePath()].find((file) => file && existsSync(file))
}

const unwanted = [
  // Each new window would draw its address bar with processes of its own: half of what a phone costs.
  'WebUIOmniboxPopup,WebUIOmniboxAimPopup,WebUIOmniboxFullPopup,WebUIReloadButton',
  'PreloadTopChromeWebUI,InitialWebUI,SpareRendererForSitePerProcess',
  // The web views of today's phones never ask again for a script that failed once.
  'ModuleMapDoNotCacheFailedFetch',
  // This list replaces that of the test tool, which relies on these.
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
