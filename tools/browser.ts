import { spawnSync } from 'node:child_process';
import { findBrowser } from '#shell/browser.ts';

/** How each system's package manager brings a browser. */
const INSTALLERS: readonly { command: string; steps: readonly (readonly string[])[] }[] = [
  { command: 'apt-get', steps: [['update'], ['install', '-y', 'chromium']] },
  { command: 'dnf', steps: [['install', '-y', 'chromium']] },
  { command: 'pacman', steps: [['-S', '--noconfirm', 'chromium']] },
  { command: 'zypper', steps: [['--non-interactive', 'install', 'chromium']] },
  { command: 'brew', steps: [['install', '--cask', 'google-chrome']] },
];

const exists = (command: string) => !spawnSync(command, ['--version'], { stdio: 'ignore' }).error;

type Installer = (typeof INSTALLERS)[number];

function install(installer: Installer | undefined, what: string): void {
  if (!installer) return;
  console.log(`${what} kuruluyor…`);
  const asRoot = process.getuid?.() === 0 || installer.command === 'brew' ? [] : ['sudo'];
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  for (const step of installer.steps) {
    const [command = '', ...args] = [...asRoot, installer.command, ...step];
    if (spawnSync(command, args, { env, stdio: ['inherit', 'ignore', 'inherit'] }).status !== 0) return;
  }
}

/** A virtual screen with a mouse, for the tests that need one; without it they are left out. */
export function prepareScreen(): void {
  if (process.platform !== 'linux' || (exists('Xvfb') && exists('xdotool')) || !exists('apt-get')) return;
  const steps = [['update'], ['install', '-y', 'xvfb', 'xdotool']];
  install({ command: 'apt-get', steps }, 'Sanal ekran');
}

/** The window is drawn by a Chromium-family browser; brings one where the system can. */
export function requireBrowser(): void {
  if (findBrowser()) return;
  install(
    INSTALLERS.find(({ command }) => exists(command)),
    'Chromium tarayıcısı',
  );
  if (findBrowser()) return;
  console.error(
    'Chromium, Chrome ya da Edge bulunamadı; birini kurun ya da ZV_TARAYICI ortam değişkeninde yolunu verin.',
  );
  process.exit(1);
}
