/*
 * Starts the desktop program: it reads the command line, settles the data folder, opens the log
 * and hands all of it to `Program`. The order matters, since the paths depend on the chosen folder
 * and the log on the paths.
 */
import { basename, join } from 'node:path';
import { appDataDir } from '#shell/folders.ts';
import { createShell } from '#shell/shell.ts';
import packageJson from '../package.json' with { type: 'json' };
import { computeDataPaths } from './runtime/data-paths.ts';
import { createFileLogger } from './runtime/log/logger.ts';
import { parseArgs } from './start/command-line.ts';
import { chosenDataFolder } from './start/data-folder.ts';
import { Program, type SmokeRun } from './start/program.ts';

// Windows otherwise takes a program that lies beside an opened file for one of its own of the same name.
process.env.NoDefaultCurrentDirectoryInExePath = '1';

const { version: appVersion } = packageJson;
const options = parseArgs(process.argv);
// Only the installed program has shortcuts that may have lost the folder.
const dataDir = basename(process.execPath) === 'Zevra.exe' && chosenDataFolder(options, appDataDir);
// Must happen before the paths are computed. The options are changed in place because `Program`
// receives the same object.
if (dataDir) options.dataDir = dataDir;
const paths = computeDataPaths(appDataDir, options.dataDir);
const logger = createFileLogger(paths.logDir);
/**
 * Running from a `.ts` file means development, which also decides where the renderer's files are
 * looked for.
 */
const runsFromSource = import.meta.filename.endsWith('.ts');

async function runSmoke({ mode, ...run }: SmokeRun): Promise<boolean> {
  // Imported only here, so that a normal start doesn't load the test code.
  const { runSmokeTest } = await import('#smoke/runner.ts');
  return runSmokeTest({
    ...run,
    mode,
    dataDir: paths.dataDir,
    routes: options.smokeRoutes,
    scenarios: options.smokeScenarios,
    part: options.smokePart,
    share: options.smokeShare,
    appVersion,
    packaged: !runsFromSource,
    kaynakConfig: options.kaynakConfig ?? null,
  });
}

const program = new Program({
  shell: createShell({
    name: 'Zevra',
    stateDir: paths.windowDir,
    warn: (...failure) => logger.warn(...failure),
  }),
  argv: process.argv,
  options,
  paths,
  appDataDir,
  logger,
  appVersion,
  development: runsFromSource,
  rendererDir: join(import.meta.dirname, '..', runsFromSource ? 'dist/renderer' : 'renderer'),
  runSmoke,
  exit: (code) => process.exit(code),
});

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => program.quit());
// With these listeners Node no longer ends the process on such an error, so the program stays open
// and offers a reload.
for (const event of ['uncaughtException', 'unhandledRejection'])
  process.on(event, (error) => {
    logger.error('Yakalanmamış hata.', error);
    program.offerReload('Program bir işi tamamlayamadı.');
  });

await program.run();
