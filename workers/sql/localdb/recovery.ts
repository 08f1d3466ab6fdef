/*
 * Turns a server name of the form `(localdb)\name` into the address of a running instance and
 * hands it to the caller's function. The first attempt may use a remembered address; the second,
 * made only after a connection failure, has the instance checked again. An instance that stays
 * down surfaces as `localdb_kapali`, while other errors pass through unchanged.
 */
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import { programLog } from '../program-log.ts';
import type { LocalDbControl } from './control.ts';
import { LocalDbKapaliError, localDbKapaliIletisi, resolveLocalDbServer } from './resolve.ts';

/** How the command-line tool says that nobody answers at the instance's pipe. */
const LOCALDB_KAPALI_DESENI = /\bpipes?\b|Local Database Runtime|login timeout|network-related|\bEOF\b/i;

/**
 * Code and text must both match, since a faulty statement can carry the code `localdb` too.
 */
const isClosedInstance = (error: unknown): error is SqlDriverError =>
  error instanceof SqlDriverError && error.code === 'localdb' && LOCALDB_KAPALI_DESENI.test(error.message);

/** Runs a statement on a running instance; once more when the instance proves to have stopped. */
export async function runWithLocalDbRecovery<Result>(
  server: string,
  control: LocalDbControl,
  run: (server: string) => Promise<Result>,
): Promise<Result> {
  const name = /^\(localdb\)\\(.+)$/i.exec(server)?.[1];
  // Any other server gets a single run, without a check.
  if (!name) return run(server);
  try {
    return await run(await addressOf(name, control, false));
  } catch (error) {
    if (!isClosedInstance(error)) throw error;
    programLog(
      'uyari',
      'LocalDB bağlantısı kurulamadı, örnek yeniden denetleniyor.',
      error.message.slice(0, 600),
    );
  }
  try {
    // `force` skips a remembered success but not a remembered failure.
    return await run(await addressOf(name, control, true));
  } catch (error) {
    if (!isClosedInstance(error)) throw error;
    programLog('hata', 'LocalDB yeniden denemesi de başarısız.', error.message.slice(0, 600));
    throw new SqlDriverError(localDbKapaliIletisi(error.message), 'localdb_kapali');
  }
}

async function addressOf(name: string, control: LocalDbControl, force: boolean): Promise<string> {
  try {
    return await resolveLocalDbServer(name, control, force);
  } catch (error) {
    if (!(error instanceof LocalDbKapaliError)) throw error;
    programLog('hata', 'LocalDB örneği başlatılamadı (sorgu sırasında).', error.raw.slice(0, 1500));
    throw new SqlDriverError(error.message, 'localdb_kapali');
  }
}
