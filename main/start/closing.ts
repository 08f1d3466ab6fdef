import { rmSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Shell } from '#shell/types.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { parseArgs, yenidenBaslatSecenekleri } from './command-line.ts';
import type { Core } from './core.ts';

/** How long running work may take before a factory reset closes the data under it. */
const RESET_WAIT_MS = 10_000;

/** Runs a closing step; one that fails is logged and never keeps the next one from running. */
async function attempt(logger: Logger, failure: string, step: () => unknown): Promise<boolean> {
  try {
    await step();
    return true;
  } catch (error) {
    logger.error(failure, error);
    return false;
  }
}

/** Closes the running program's work and data in order. */
export async function shutdown(core: Core, logger: Logger): Promise<void> {
  // Whoever ends the program at once must not find services that begin behind his back.
  await attempt(logger, 'Kapanışta hizmetler yüklenemedi.', () => core.loadServices());
  await attempt(logger, 'Kapanışta işler durdurulamadı.', () => core.yonetim.scheduler.stop());
  await attempt(logger, 'Geçici şirket kapanışta sıfırlanamadı.', () =>
    core.deps.gecici.reset('program_kapandi'),
  );
  await attempt(logger, 'Kapanış yedeği alınamadı.', () => core.yonetim.backups.runAutomaticAsync('kapanis'));
  if (await attempt(logger, 'Kapanışta veri tabanı kapatılamadı.', () => core.close(0)))
    logger.info('Program kapatıldı.');
}

/** The maker's installer then asks nothing and starts the program when it is done, with all that follows. */
const INSTALLER_ARGS = ['/S', '/BASLAT'];

function installerArgs(argv: readonly string[]): string[] {
  const { dataDir } = parseArgs(argv);
  return dataDir ? [...INSTALLER_ARGS, `--data-dir=${resolve(dataDir)}`] : INSTALLER_ARGS;
}

interface RunningProgram {
  core: Core | null;
  shell: Pick<Shell, 'relaunch'>;
  logger: Logger;
  argv: readonly string[];
}

/** Closes the data and leaves the new start to the installer; without one any more the program starts as it was. */
export async function restartWithInstaller(
  installer: () => Promise<string | null>,
  { core, shell, logger, argv }: RunningProgram,
): Promise<void> {
  if (core) await shutdown(core, logger);
  const file = await installer();
  shell.relaunch(
    file
      ? { execPath: file, args: installerArgs(argv) }
      : yenidenBaslatSecenekleri(process.env, argv, process.execPath),
  );
}

export interface ResetRestart {
  /** What the next start needs to reset the data before it opens it. */
  token: string;
  /** Holds the token's digest; without it the token is worth nothing. */
  tokenFile: string;
}

/** Closes the data and has the program start again, with the token only when the data is safely closed. */
export async function restartForReset(
  { token, tokenFile }: ResetRestart,
  {
    core,
    shell,
    logger,
    argv,
  }: { core: Pick<Core, 'close'> | null; shell: Shell; logger: Logger; argv: readonly string[] },
): Promise<void> {
  const closed = await attempt(
    logger,
    'Sıfırlama öncesi veri tabanı kapatılamadı; sıfırlama iptal edildi.',
    () => core?.close(RESET_WAIT_MS),
  );
  if (!closed) {
    await attempt(logger, 'Sıfırlama belirteci silinemedi.', () => rmSync(tokenFile, { force: true }));
    await attempt(logger, 'Hata kutusu gösterilemedi.', () =>
      shell.dialogs.messageBox({
        kind: 'error',
        title: 'Fabrika sıfırlaması başlatılamadı',
        message:
          'Veri tabanı güvenle kapatılamadığı için sıfırlama iptal edildi; hiçbir şey silinmedi. Program şimdi normal olarak yeniden başlatılacak. Ayrıntı günlük dosyasındadır.',
        buttons: ['Tamam'],
      }),
    );
  }
  shell.relaunch(yenidenBaslatSecenekleri(process.env, argv, process.execPath, closed ? { token } : {}));
}
