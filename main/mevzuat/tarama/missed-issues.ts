// The site's first page shows the newest issue only. This finds what appeared while nobody looked.
import { z } from 'zod';
import type { MukerrerSayi } from '#shared/mevzuat/kaynak/gazete/fihrist.ts';
import type { Db } from '../../db/connection.ts';
import { listMevzuatGazeteSayilari } from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import { isSourceProblem, type KaynakIstemcisi } from '../kaynak/client.ts';
import { type GetirilenFihrist, getirGazeteFihristi, getirMukerrerFihristi } from '../kaynak/gazette.ts';

export interface EksikSayilar {
  sayilar: GetirilenFihrist[];
  /** Why some could not be read. */
  hata: string | null;
}

/** Two weeks of an office's holidays; of a longer gap the next scan reads on. */
const MOST_DAYS = 15;
const READS_ON = `Bir taramada en çok ${MOST_DAYS} eski sayı okunur; kalanlar sonraki taramalarda okunacak.`;
const STORED_ISSUES = 60;

const neighbours = z.object({ oncekiTarih: z.string().nullable() });

/** The day of the issue before, to which an issue's page leads. */
export function previousOf(fihristJson: string): string | null {
  try {
    return neighbours.parse(JSON.parse(fihristJson)).oncekiTarih;
  } catch {
    return null;
  }
}

/** Issues between the first stored one and the newest that are not stored, with the repeated ones of these days. */
export async function getirEksikSayilar(
  client: KaynakIstemcisi,
  db: Db,
  newest: GetirilenFihrist,
): Promise<EksikSayilar> {
  const stored = listMevzuatGazeteSayilari(db, STORED_ISSUES);
  const ofDay = new Map(stored.filter(({ mukerrer }) => !mukerrer).map((issue) => [issue.tarih, issue]));
  const first = [...ofDay.keys()].sort()[0] ?? newest.sayi.tarih;
  const sayilar: GetirilenFihrist[] = [];
  const linked = [...newest.sayi.mukerrerler];
  let hata: string | null = null;
  const readDay = (tarih: string) => getirGazeteFihristi(client, { tarih, bugun: tarih });
  try {
    /** The last days that were read before each gap. */
    const lastSeen: string[] = [];
    let followsNew = true;
    for (let tarih = newest.sayi.oncekiTarih; tarih && tarih >= first; ) {
      const known = ofDay.get(tarih);
      if (known && followsNew) lastSeen.push(tarih);
      followsNew = !known;
      if (!known && sayilar.length === MOST_DAYS) {
        hata = READS_ON;
        break;
      }
      const missed = known ? null : await readDay(tarih);
      if (missed?.henuzYok) break;
      if (missed) sayilar.push(missed);
      linked.push(...(missed?.sayi.mukerrerler ?? []));
      const previous = missed ? missed.sayi.oncekiTarih : previousOf(known?.fihristJson ?? '');
      tarih = previous && previous < tarih ? previous : null;
    }
    // Their repeated issues may have come after they were read, and later pages lead to later ones.
    for (const day of lastSeen)
      if (linked.some(({ tarih }) => tarih > day) && !linked.some(({ tarih }) => tarih === day))
        linked.push(...(await readDay(day)).sayi.mukerrerler);
    const has = ({ tarih: day, no }: MukerrerSayi) =>
      stored.some((issue) => issue.tarih === day && issue.mukerrer === no);
    for (const issue of everyRepeated(linked.filter((each) => each.tarih >= first)).filter(
      (each) => !has(each),
    )) {
      const index = await getirMukerrerFihristi(client, issue);
      if (index) sayilar.push(index);
    }
  } catch (error) {
    if (!isSourceProblem(error)) throw error;
    return { sayilar, hata: error.message };
  }
  return { sayilar, hata };
}

/** A link leads to the last repeated issue of its day; the ones before it are there too. */
function everyRepeated(linked: readonly MukerrerSayi[]): MukerrerSayi[] {
  const last = new Map<string, number>();
  for (const { tarih, no } of linked) last.set(tarih, Math.max(no, last.get(tarih) ?? 0));
  return [...last].flatMap(([tarih, count]) =>
    Array.from({ length: count }, (_, index) => ({ tarih, no: index + 1 })),
  );
}
