// Everything that can be said about the code without running it; all checks run side by side.
import { spawn } from 'node:child_process';

/** What was checked before and hasn't changed is remembered beside the build. */
const types = (project: string, memory: string) =>
  ['tsc', '-p', project, '--incremental', '--tsBuildInfoFile', `dist/tsc/${memory}`] as const;

/**
 * A key is the label printed beside the result. Its value is the command followed by its
 * arguments, which run() takes apart.
 */
const CHECKS: Readonly<Record<string, readonly string[]>> = {
  'biçim ve kurallar': ['biome', 'check', '--error-on-warnings', '.'],
  'türler (program)': types('.', 'program'),
  'türler (ortak çekirdek)': types('tsconfig.pure.json', 'shared'),
  'türler (pencere)': types('renderer', 'renderer'),
  'türler (pencerenin kabuğu)': types('shell/page', 'shell'),
  'içe aktarma yönleri': ['node', 'tools/check-imports.ts'],
  'yıldan yapılan günler': ['node', 'tools/check-years.ts'],
  'açılışta okunanlar': ['node', 'tools/check-start.ts'],
};

/**
 * Resolves to false on failure and doesn't reject, so one failed check can't hide the results of
 * the others. Windows needs the shell because tools such as tsc are installed there as .cmd
 * scripts. Output is held back until the end, or parallel checks would mix their lines.
 */
function run(name: string, [command = '', ...args]: readonly string[]): Promise<boolean> {
  const child = spawn(command, args, { shell: process.platform === 'win32' });
  let output = '';
  child.stdout.on('data', (chunk) => (output += chunk));
  child.stderr.on('data', (chunk) => (output += chunk));
  return new Promise((resolve) => {
    child.on('error', (error) => {
      console.error(`✗ ${name}\n${error.message}`);
      resolve(false);
    });
    // A check ended by a signal has the code null and so counts as failed.
    child.on('close', (code) => {
      console.log(`${code === 0 ? '✓' : '✗'} ${name}${code === 0 ? '' : `\n${output}`}`);
      resolve(code === 0);
    });
  });
}

const passed = await Promise.all(Object.entries(CHECKS).map(([name, command]) => run(name, command)));
// Setting exitCode instead of calling process.exit() lets pending output be written first.
process.exitCode = passed.every(Boolean) ? 0 : 1;
