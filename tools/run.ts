// What `npm start`, `npm run dev`, `npm test`, `npm run bench` and `npm run installer` do once the packages are there.
import { spawn } from 'node:child_process';
import { delimiter, join } from 'node:path';
import { prepareScreen, requireBrowser } from './browser.ts';
import { build, isBuilt } from './build.ts';

const ROOT = join(import.meta.dirname, '..');
const PROGRAM = join(ROOT, 'dist', 'main', 'main.js');
const env = {
  ...process.env,
  PATH: [join(ROOT, 'node_modules', '.bin'), process.env.PATH].join(delimiter),
};

/** Runs a script with this Node and gives its exit code. */
function run(...args: string[]): Promise<number> {
  const child = spawn(process.execPath, args, { cwd: ROOT, stdio: 'inherit', env });
  const stop = () => child.kill('SIGTERM');
  process.once('SIGTERM', stop).once('SIGINT', stop);
  return new Promise((resolve) => child.on('close', (status) => resolve(status ?? 1)));
}

/** A failure ends the command with its exit code. */
async function node(...args: string[]): Promise<void> {
  const code = await run(...args);
  if (code !== 0) process.exit(code);
}

async function ensureBuilt(): Promise<void> {
  if (isBuilt()) return;
  console.log('Program derleniyor…');
  await build();
}

function requireDisplay(): void {
  if (process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return;
  console.error('Burada grafik ekran yok; programı sanal bir ekranda açmak için: xvfb-run -a npm start');
  process.exit(1);
}

const COMMANDS: Readonly<Record<string, (args: string[]) => Promise<void>>> = {
  async start(args) {
    requireDisplay();
    requireBrowser();
    await ensureBuilt();
    await node(PROGRAM, ...args);
  },
  async dev(args) {
    await node('tools/preview.ts', ...args);
  },
  async test(args) {
    await node('tools/check.ts');
    requireBrowser();
    prepareScreen();
    await build();
    // One after the other: beside the browsers of the self-check, tests of screens would run out of time.
    const codes = [
      await run('node_modules/vitest/vitest.mjs', 'run', ...args),
      await run('tools/start-once.ts'),
    ];
    process.exitCode = codes.find((code) => code !== 0) ?? 0;
  },
  async installer() {
    const { pack } = await import('./release/pack.ts');
    await pack();
  },
  async bench(args) {
    requireBrowser();
    await ensureBuilt();
    await node('tools/bench/run.ts', ...args);
  },
};

const [name = '', ...args] = process.argv.slice(2);
const command = COMMANDS[name];
if (!command) throw new Error(`Bilinmeyen komut: ${name}`);
await command(args);
