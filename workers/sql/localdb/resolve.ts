// A LocalDB instance stops when it is idle, and doesn't always start at the first try.
import { setTimeout } from 'node:timers/promises';
import { programLog } from '../program-log.ts';
import { LOCALDB_NOT_INSTALLED, type LocalDbControl, type LocalDbInfo } from './control.ts';

const BASLATMA_DENEMESI = 3;
const POLLS = 10;
const POLL_EVERY_MS = 500;
/** Well below the five idle minutes after which an instance stops. */
const ONBELLEK_SURESI_MS = 60_000;
/** The next statements don't each wait through the same failing starts. */
const BASARISIZ_SURESI_MS = 90_000;

/** Parts a sentence for the user from what the tools said. */
export const TEKNIK_AYRINTI_ISARETI = 'Teknik ayrıntı:';

export const localDbKapaliIletisi = (raw: string): string =>
  raw.includes(LOCALDB_NOT_INSTALLED)
    ? `${LOCALDB_NOT_INSTALLED} Yedek kopyalarını okumak için LocalDB’yi kurup yeniden deneyin.`
    : `Yedek kopyalarını tutan LocalDB başlatılamadı. Biraz sonra yeniden deneyin; sürerse bilgisayarı yeniden başlatın. ${TEKNIK_AYRINTI_ISARETI} ${raw.replace(/\s+/g, ' ').slice(0, 300)}`;

export class LocalDbKapaliError extends Error {
  override readonly name = 'LocalDbKapaliError';
  /** The notes of the failed attempts. */
  readonly raw: string;

  constructor(raw: string) {
    super(localDbKapaliIletisi(raw));
    this.raw = raw;
  }
}

/** By instance name in lower case. */
const found = new Map<string, { server: string; untilMs: number }>();
const failed = new Map<string, { raw: string; untilMs: number }>();

export interface Timing {
  now(): number;
  wait(ms: number): Promise<unknown>;
}

const REAL_TIME: Timing = { now: Date.now, wait: setTimeout };

/** Makes sure that the instance runs and gives its address; `force` doubts a recent success. */
export async function resolveLocalDbServer(
  name: string,
  control: LocalDbControl,
  force: boolean,
  { now, wait } = REAL_TIME,
): Promise<string> {
  const key = name.toLowerCase();
  const [failure, success] = [failed.get(key), found.get(key)];
  if (failure && now() < failure.untilMs) throw new LocalDbKapaliError(failure.raw);
  if (!force && success && now() < success.untilMs) return success.server;
  found.delete(key);

  const notes: string[] = [];
  const info = await bringUp(name, control, notes, wait).catch(noteIn(notes, ''));
  if (info?.running) {
    const server = info.pipe ?? `(localdb)\\${name}`;
    found.set(key, { server, untilMs: now() + ONBELLEK_SURESI_MS });
    if (notes.length)
      programLog(
        'uyari',
        'LocalDB örneği ilk denemelerde başlatılamadı, sonra başlatıldı.',
        notes.join(' | ').slice(0, 800),
      );
    return server;
  }
  const raw = notes.join(' | ') || 'Örnek başlatma komutu bitti ama örnek çalışır duruma gelmedi.';
  programLog('hata', `LocalDB örneği başlatılamadı (${name}).`, raw.slice(0, 1500));
  failed.set(key, { raw, untilMs: now() + BASARISIZ_SURESI_MS });
  throw new LocalDbKapaliError(raw);
}

const noteIn = (notes: string[], prefix: string) => (error: Error) => void notes.push(prefix + error.message);

async function bringUp(
  name: string,
  control: LocalDbControl,
  notes: string[],
  wait: Timing['wait'],
): Promise<LocalDbInfo> {
  let info = await control.info(name);
  for (let attempt = 1; attempt <= BASLATMA_DENEMESI && !info.running; attempt++) {
    if (attempt > 1) {
      await wait(attempt === 2 ? 1500 : 3000);
      // A process that half started holds the instance's files.
      await control.stop(name).catch(noteIn(notes, 'stop: '));
    }
    const started = await control.start(name).then(() => true, noteIn(notes, `deneme ${attempt}: `));
    for (let polls = started ? POLLS : 1; polls > 0 && !info.running; polls--) {
      info = await control.info(name);
      if (!info.running) await wait(POLL_EVERY_MS);
    }
  }
  return info;
}
