/*
 * Runs the whole program against a shell that records instead of showing, and checks what the user
 * is told, what is logged and how the process ends. A test builds its own scene in a fresh folder,
 * prepares the data file or the shell's answers, and only then calls run, because the start reads
 * both. Exit codes, log lines, windows and relaunches pile up in arrays that are compared
 * afterwards. Tests whose start succeeds finish with quit, which closes the data; a failed start
 * has already ended by itself. The last tests call the restart functions directly, without a
 * running program.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { openDatabase } from '../db/connection.ts';
import { initializeDatabase } from '../db/initialize.ts';
import { MigrationError } from '../db/migrations/run.ts';
import { computeDataPaths } from '../runtime/data-paths.ts';
import { disabledUpdater } from '../runtime/platform/updater.ts';
import { APP_ORIGIN } from '../security/app-url.ts';
import { damageTree } from '../testing/damage.ts';
import { testFolder } from '../testing/test-core.ts';
import { testShell } from '../testing/test-shell.ts';
import { restartForReset, restartWithInstaller } from './closing.ts';
import { parseArgs } from './command-line.ts';
import { describeDataFailure } from './data-failure.ts';
import { FIRST_SCREEN_SHOWN, Program } from './program.ts';

function scene(args: string[] = []) {
  const folder = testFolder();
  const paths = computeDataPaths(folder);
  const shell = testShell(folder);
  // Does nothing until run has asked for the lock: that hands over the program's real listener. A
  // second start that is sent before run is therefore lost without an error.
  let secondStart = (_args: string[]) => {};
  shell.lockSingleInstance = async (listener) => {
    secondStart = listener;
    return true;
  };
  const log: string[] = [];
  // Keeps the message and drops the details, such as the start's timings, so that whole logs can
  // be compared.
  const line = (message: string) => void log.push(message);
  const logger = { dir: paths.logDir, info: line, warn: line, error: line };
  const exits: number[] = [];
  const argv = ['node', 'main.js', ...args];
  const program = new Program({
    shell,
    argv,
    options: parseArgs(args),
    paths,
    appDataDir: folder,
    logger,
    appVersion: '1.0.0',
    development: false,
    rendererDir: folder,
    platform: { networkEnabled: false, updater: disabledUpdater },
    runSmoke: async () => true,
    // Records the code and returns, so unlike a real exit the code after it still runs, and a
    // second exit would show as a second entry.
    exit: (code) => void exits.push(code),
  });
  // The first element stands for the other start's program file, which the program cuts off before
  // it looks for a file to open.
  const secondStartWith = (...more: string[]) => secondStart(['main.js', ...more]);
  return { program, shell, paths, folder, logger, log, exits, argv, secondStartWith };
}

test('closing the window, the menu and a signal all wait for the same orderly end', async () => {
  const { program, shell, log, exits, secondStartWith } = scene();
  await program.run();
  await shell.windows[0]?.close();
  // Both calls must give the very same promise: the first wish to end sets it, and a later one
  // neither closes the data again nor exits twice.
  const ends = [program.quit(), program.quit()];
  expect(ends[0]).toBe(ends[1]);
  // The exit comes last, after the data and the shell are closed, so there is no code yet.
  expect(exits).toEqual([]);
  // Whoever opens the program while it still closes gets it once it has closed.
  secondStartWith('--data-dir=x');
  await ends[0];
  expect([log, exits]).toEqual([[FIRST_SCREEN_SHOWN, 'Program kapatıldı.'], [0]]);
  expect(shell.asked.relaunches).toEqual([{ execPath: process.execPath, args: ['main.js', '--data-dir=x'] }]);
});

test('a second start brings the window forward with the file that it names', async () => {
  const { program, shell, folder, secondStartWith } = scene();
  await program.run();
  const [window] = shell.windows;
  const file = join(folder, 'Mizan.xlsx');
  writeFileSync(file, '');
  // Answers the page script that navigateWhenReady runs. It has to be queued before the second
  // start, as the checks below follow without an await.
  window?.answers.push(true);
  secondStartWith(file);
  expect(window?.asked).toContain('focus');
  expect(window?.asked.at(-1)).toContain('"#/veri/belge-yukle"');

  const before = window?.asked.length;
  // The reset option is looked for before any file, so the file is ignored: the window is neither
  // focused nor navigated, and its list of requests keeps its length.
  secondStartWith('--fabrika-sifirla', file);
  expect(window?.asked).toHaveLength(before ?? 0);
  expect(shell.asked.messages).toMatchObject([{ title: 'Fabrika ayarlarına sıfırla' }]);
  await program.quit();
});

test('a file that is opened before the window stands leads to its screen as soon as it does', async () => {
  const { program, shell, folder, secondStartWith } = scene();
  const file = join(folder, 'Mizan.xlsx');
  writeFileSync(file, '');
  // Taken before it is replaced, so that the wrapper calls the shell's own function and not
  // itself.
  const { openMainWindow } = shell;
  shell.openMainWindow = async (options) => {
    // The program has no window yet, so the request can only go into the queue. The command line
    // names no file either, and the start falls back to the queued one once the window is set.
    secondStartWith(file);
    const window = await openMainWindow(options);
    shell.windows.at(-1)?.answers.push(true);
    return window;
  };
  await program.run();
  expect(shell.windows[0]?.asked.join()).toContain('"#/veri/belge-yukle"');
  await program.quit();
});

test('a data file of a newer version stays as it is, and the user is told where his copies are', async () => {
  const { program, shell, paths, log, exits } = scene();
  mkdirSync(paths.dataDir, { recursive: true });
  const newer = openDatabase(paths.dbPath);
  // A recorded step that this program doesn't know is what marks the file as newer.
  newer.sqlite.exec(`CREATE TABLE schema_steps (name TEXT PRIMARY KEY, sha256 TEXT, applied_at TEXT);
    INSERT INTO schema_steps VALUES ('9999-gelecek', '', '')`);
  newer.close();
  // The answer to the message, given beforehand: the first button opens the backup folder.
  shell.buttons.push(0);
  await program.run();
  expect(shell.asked.messages).toMatchObject([
    {
      title: 'Veri dosyası bu sürümle açılamıyor',
      message: 'Veri dosyası programın daha yeni bir sürümüne ait; kayıtlarınız silinmedi.',
      detail: expect.stringContaining(`${paths.backupDir} klasöründeki "oncesi-" ile başlayan`),
    },
  ]);
  expect(shell.asked.messages[0]?.detail).not.toContain('Yükseltme öncesi kopya');
  expect([shell.asked.opened, existsSync(paths.backupDir)]).toEqual([[paths.backupDir], true]);
  // The first screen's line is missing because opening the data fails before the window is made;
  // the failed start turns the exit code into 1.
  expect([log, exits]).toEqual([['Program başlatılamadı.', 'Veri tabanı yükseltme ayrıntısı.'], [1]]);
});

test('an upgrade that fails over a full disk asks for room, not for the earlier version', () => {
  // The failures differ in nothing but the last argument, the database's own error code, so it
  // alone decides the title.
  const failure = (code: string) => new MigrationError('Yükseltilemedi.', 'uygulanamadi', null, null, code);
  const titleOf = (code: string) => describeDataFailure(failure(code), computeDataPaths(testFolder()))?.title;
  expect(['SQLITE_FULL', 'SQLITE_CONSTRAINT'].map(titleOf)).toEqual([
    'Veri dosyasına yazılamıyor',
    'Veri tabanı yükseltilemedi',
  ]);
});

test('a damaged data file is told in Turkish, with the way back and the place of the backups', async () => {
  const { program, shell, paths, exits } = scene();
  mkdirSync(paths.dataDir, { recursive: true });
  // 6000 bytes of text without a SQLite header, so the file can't be opened as a database at all.
  writeFileSync(paths.dbPath, 'bozuk '.repeat(1000));
  await program.run();
  expect(shell.asked.messages).toMatchObject([
    { title: 'Veri dosyası bozulmuş', detail: expect.stringContaining(paths.backupDir) },
  ]);
  expect(exits).toEqual([1]);
});

test('a start over a damaged index repairs the data file and goes on', async () => {
  const { program, shell, paths, log } = scene();
  mkdirSync(paths.dataDir, { recursive: true });
  const { handle } = initializeDatabase(paths.dbPath);
  // Only an index is hit. The rows of its table can still be read, which is why the start can
  // carry all records over and show no message.
  damageTree(handle, 'sqlite_autoindex_settings_1');
  handle.close();
  await program.run();
  expect(shell.asked.messages).toEqual([]);
  expect(log).toEqual([expect.stringContaining('bütün kayıtlar yeni dosyaya'), FIRST_SCREEN_SHOWN]);
  await program.quit();
});

test('a data folder on a drive that is not there is named', async () => {
  const { program, shell, paths } = scene();
  // The lock is the first thing that run asks for, so this fails before any data is touched. The
  // error names the window's folder, but the user must read the data folder's path.
  shell.lockSingleInstance = async () => {
    throw Object.assign(new Error(`ENOENT: mkdir '${paths.windowDir}'`), { code: 'ENOENT' });
  };
  await program.run();
  expect(shell.asked.messages).toMatchObject([
    { title: 'Veri klasörü bulunamadı', message: expect.stringContaining(paths.dataDir) },
  ]);
});

test('services that cannot begin end the start, although the window stands', async () => {
  const { program, shell, paths, log, exits } = scene();
  mkdirSync(paths.dataDir, { recursive: true });
  const { handle } = initializeDatabase(paths.dbPath);
  // The file opens normally, but the first insert into this table aborts. Services are loaded
  // after the first screen, hence the log shows that screen before the failure.
  handle.sqlite.exec(
    "CREATE TRIGGER engel BEFORE INSERT ON legal_parameters BEGIN SELECT RAISE(ABORT, 'engellendi'); END",
  );
  handle.close();
  await program.run();
  expect(shell.asked.messages).toMatchObject([
    { title: 'Zevra başlatılamadı', message: expect.stringContaining('engellendi') },
  ]);
  expect([log, exits]).toEqual([[FIRST_SCREEN_SHOWN, 'Program başlatılamadı.'], [1]]);
});

test('what fails in the window is logged; after a crash the page can be loaded anew', async () => {
  const { program, shell, log } = scene();
  await program.run();
  const [window] = shell.windows;
  window?.pageError('TypeError: x');
  // A killed process is logged without an offer to reload, so the list of messages is still empty
  // below.
  window?.crash({ process: 'renderer', reason: 'killed', exitCode: 9 });
  expect(shell.asked.messages).toEqual([]);
  shell.buttons.push(0);
  // Two crashes in a row must lead to one question, not two; the button queued above answers it
  // with a reload.
  for (const exitCode of [11, 6]) window?.crash({ process: 'renderer', reason: 'crashed', exitCode });
  // The offer isn't awaited by the crash handler, so the reload arrives later. The slice leaves
  // out the window's first request, made during the start.
  await expect.poll(() => window?.asked.slice(1)).toEqual(['reload']);
  expect(shell.asked.messages).toHaveLength(1);
  expect(log).toEqual([
    FIRST_SCREEN_SHOWN,
    'Pencerede hata oluştu.',
    ...Array(3).fill(expect.stringContaining('child-process-gone')),
  ]);
  await program.quit();
});

test('a confirmed factory reset also happens when the window is closed before its restart', async () => {
  const { program, shell, exits, secondStartWith } = scene();
  await program.run();
  const [window] = shell.windows;
  const call = (name: string, payload: object) =>
    window?.options.onBridgeCall({ name, payload }, `${APP_ORIGIN}/`);
  const password = 'uzun ve güvenli';
  await call('auth.setupOwner', { username: 'ada', displayName: 'Ada', password, passwordConfirm: password });
  const order = { password, confirm: 'SIFIRLA', yedekAl: false, yedekKlasoru: null, bulutOnay: false };
  expect(await call('fabrikaSifirla.baslat', order)).toMatchObject({ ok: true });
  // The reset's own restart is due 5000 ms after the order. Closing earlier must not lose it: the
  // end finds the stored reset and restarts with its token instead of closing plainly.
  await window?.close();
  const end = program.quit();
  // A start without the token would open the data before the reset, which then never comes.
  secondStartWith();
  await end;
  // Exactly one relaunch: the second start adds none, since the program already starts again by
  // itself.
  expect(shell.asked.relaunches.map(({ args }) => args.at(-1))).toEqual([
    expect.stringMatching(/^--fabrika-sifirla-uygula=/),
  ]);
  expect(exits).toEqual([0]);
});

test('a factory reset goes on after the restart only when the data was safely closed', async () => {
  const { shell, folder, logger, argv, log } = scene(['--data-dir=x']);
  const reset = { token: 'f'.repeat(64), tokenFile: join(folder, 'belirtec') };
  writeFileSync(reset.tokenFile, '{}');
  await restartForReset(reset, { shell, logger, argv, core: { close: async () => {} } });
  expect(existsSync(reset.tokenFile)).toBe(true);
  // With the data possibly still open the reset must not go on: the token file is removed, and the
  // program starts again without the token.
  const core = { close: () => Promise.reject(new Error('kilitli')) };
  await restartForReset(reset, { shell, logger, argv, core });
  expect(existsSync(reset.tokenFile)).toBe(false);
  // Drops main.js and --data-dir=x, which leaves what the restart itself added.
  expect(shell.asked.relaunches.map(({ args }) => args.slice(2))).toEqual([
    [`--fabrika-sifirla-uygula=${reset.token}`],
    [],
  ]);
  expect(log).toEqual(['Sıfırlama öncesi veri tabanı kapatılamadı; sıfırlama iptal edildi.']);
  expect(shell.asked.messages).toMatchObject([{ title: 'Fabrika sıfırlaması başlatılamadı' }]);
});

test('after an update the installer starts the program; without one it starts as it was', async () => {
  const { shell, logger, argv } = scene(['--data-dir=x']);
  for (const file of ['/tmp/kurulum.exe', null])
    await restartWithInstaller(async () => file, { core: null, shell, logger, argv });
  // The installer gets the data folder as an absolute path, while a plain restart passes the
  // arguments on unchanged.
  expect(shell.asked.relaunches).toEqual([
    { execPath: '/tmp/kurulum.exe', args: ['/S', '/BASLAT', `--data-dir=${resolve('x')}`] },
    { execPath: process.execPath, args: ['main.js', '--data-dir=x'] },
  ]);
});
