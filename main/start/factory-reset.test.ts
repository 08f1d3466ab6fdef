/*
 * Plays whole starts of the program over temporary folders, with a test shell in place of real
 * windows. What one start leaves behind, in the folders, in the list of decisions and in what the
 * shell was asked, is what the next one finds. A confirmed reset therefore takes two starts: the
 * first makes the backup and asks for a restart, the second gets the arguments of that restart and
 * deletes.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ShellPage } from '#shell/types.ts';
import { computeDataPaths } from '../runtime/data-paths.ts';
import { createFileLogger } from '../runtime/log/logger.ts';
import { testFolder } from '../testing/test-core.ts';
import { testShell } from '../testing/test-shell.ts';
import { belirtecTuket, belirtecUret, belirtecYaz, kayitOku } from '../yonetim/factory-reset/record.ts';
import { parseArgs } from './command-line.ts';
import { Program } from './program.ts';

/** Starts the program over the same folders as often as it is told to. */
function computer(decisions: string[] = [], { closesPage = false, named = '' } = {}) {
  const appDataDir = testFolder();
  const documentsDir = testFolder();
  const paths = computeDataPaths(appDataDir, named);
  // A named folder is left as the test made it, so that a test can offer one that doesn't belong
  // to the program.
  if (!named) {
    mkdirSync(paths.filesDir, { recursive: true });
    writeFileSync(join(paths.filesDir, 'mizan.xlsx'), 'x');
  }
  const shell = testShell(documentsDir);
  const page: { -readonly [Key in keyof ShellPage]: ShellPage[Key] } = {
    closed: false,
    focus: async () => {},
    // The page's scripts give any value; a test knows which.
    run: async <T>(script: string) => {
      // Closes the page in the middle of the work: the script that mentions the backup still runs,
      // but afterwards the page counts as closed.
      if (script.includes('yedek')) page.closed = closesPage;
      // Only a script that asks for the decision takes one from the list. The others get undefined
      // and leave the list as it is for a later start.
      return (script.includes('__karar') ? decisions.shift() : undefined) as T;
    },
    reload: async () => {},
    capturePng: async () => new Uint8Array(),
    close: async () => {},
    onClosed: () => {},
  };
  // The same page object serves each start of one computer, so once closed it stays closed.
  shell.openIsolatedPage = async () => page;
  const exits: number[] = [];
  async function start(...args: string[]): Promise<void> {
    const program = new Program({
      shell,
      argv: ['node', 'main.js', ...args],
      options: parseArgs(args),
      paths,
      appDataDir,
      logger: named
        ? createFileLogger(paths.logDir)
        : { dir: paths.logDir, info() {}, warn() {}, error() {} },
      appVersion: '1.0.0',
      development: false,
      rendererDir: appDataDir,
      runSmoke: async () => true,
      // Only notes the code; a real exit would end the test run.
      exit: (code) => void exits.push(code),
    });
    await program.run();
    // A start that ended in a reset or a refusal may have opened no window; then there is nothing
    // to quit.
    if (shell.windows.length) await program.quit();
  }
  const backups = () => readdirSync(documentsDir);
  // The arguments of a restart begin with 'main.js', which start() adds by itself, so it is cut
  // off here. Without any restart the list is empty.
  const nextArgs = () => shell.asked.relaunches.at(-1)?.args.slice(1) ?? [];
  return { paths, shell, exits, start, backups, nextArgs, documentsDir };
}

test('the command line resets after a typed confirmation and a backup; a cancelled one changes nothing', async () => {
  const { paths, exits, start, backups, nextArgs } = computer(['vazgec', 'sifirla']);
  await start('--fabrika-sifirla');
  // After the cancelled start the program has ended with 0, and there is no backup, no restart and
  // nothing new in the data folder.
  expect([exits, backups(), nextArgs(), readdirSync(paths.dataDir)]).toEqual([[0], [], [], ['Dosyalar']]);
  await start('--fabrika-sifirla');
  expect(backups()).toHaveLength(1);
  // The confirmed start has copied but not yet deleted: the file goes only in the restart below.
  expect(readdirSync(paths.filesDir)).toEqual(['mizan.xlsx']);
  await start(...nextArgs());
  expect(readdirSync(paths.dataDir)).not.toContain('Dosyalar');
});

test('a folder that isn’t the program’s stays so, however often its reset is asked for', async () => {
  const named = testFolder();
  mkdirSync(join(named, 'Araclar'));
  const { shell, start } = computer(['sifirla'], { named });
  // The second try shows that the first refusal left nothing in the folder by which it would pass
  // for the program's own.
  for (let tries = 0; tries < 2; tries++) await start(`--data-dir=${named}`, '--fabrika-sifirla');
  const refusal = { title: 'Fabrika ayarlarına sıfırlanamıyor' };
  expect(shell.asked.messages).toMatchObject([refusal, refusal]);
  expect(readdirSync(named)).toEqual(['Araclar']);
});

test('whoever closes the window while the backup is taken resets nothing', async () => {
  const { shell, start, backups, nextArgs } = computer(['sifirla'], { closesPage: true });
  await start('--fabrika-sifirla');
  expect(shell.asked.messages).toMatchObject([{ title: 'Sıfırlama iptal edildi' }]);
  // The backup that was already taken stays, but no restart was asked for, and without one nothing
  // is deleted.
  expect([nextArgs(), backups().length]).toEqual([[], 1]);
});

test('nothing is copied or deleted while another user’s program works with the same data', async () => {
  const { paths, shell, start, backups } = computer(['sifirla']);
  const token = belirtecUret();
  // A valid record lies ready, so the second start below fails over the held folder and not over
  // an unknown token.
  belirtecYaz(paths, { token, yedekYolu: null, kullanici: null, simdi: new Date() });
  shell.holdFolder = () => {
    throw new Error('Bu klasör kullanılıyor.');
  };
  await start('--fabrika-sifirla');
  await start(`--fabrika-sifirla-uygula=${token}`);
  expect(shell.asked.messages.map(({ message }) => message.split('\n')[0])).toEqual([
    'Bu klasör kullanılıyor.',
    'Bu klasör kullanılıyor.',
  ]);
  expect([backups(), readdirSync(paths.filesDir)]).toEqual([[], ['mizan.xlsx']]);
});

test('a half-done reset is finished only when the user agrees, and after another backup', async () => {
  const { paths, shell, start, backups, nextArgs, documentsDir } = computer();
  const record = { token: belirtecUret(), yedekYolu: '/ilk-yedek', kullanici: null, simdi: new Date() };
  // A record that is written and used up at once, with the files still in place, looks like a
  // reset that broke off after it had begun.
  const waiting = kayitOku(belirtecYaz(paths, record));
  if (waiting) belirtecTuket(paths, waiting);

  await start();
  expect(shell.asked.messages[0]?.message).toContain('o zamandan beri girdiğiniz veriler de silinir');
  expect([nextArgs(), readdirSync(paths.filesDir)]).toEqual([[], ['mizan.xlsx']]);

  shell.buttons.push(0);
  await start();
  expect(nextArgs()).toEqual(['--fabrika-sifirla-devam']);
  // Agreeing only asks for the restart; the new backup is taken by the start that follows, before
  // it deletes.
  expect(backups()).toEqual([]);
  await start(...nextArgs());
  const [backup = ''] = backups();
  const copied = join(documentsDir, backup, 'Veriler', 'Dosyalar', 'mizan.xlsx');
  expect(readFileSync(copied, 'utf8')).toBe('x');
  expect(readdirSync(paths.dataDir)).not.toContain('Dosyalar');
});
