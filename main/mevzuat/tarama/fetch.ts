// The half of the daily scan that reads the sources. It writes nothing.
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { IzlenenBelge } from '#shared/mevzuat/izleme/izleme.ts';
import { KaynakHatasi } from '#shared/mevzuat/kaynak/hatalar.ts';
import { GIB_OZELGE } from '#shared/mevzuat/kaynak/ozelge-listesi.ts';
import { TARAMA, type TaramaDurumu } from '#shared/mevzuat/tarama/denetim.ts';
import type { Db } from '../../db/connection.ts';
import { sonOzelgeKimligi, sonOzelgeTarihi } from '../../db/stores/mevzuat/depo/rulings.ts';
import { izlenenBelgeler } from '../izleme/followed-texts.ts';
import { isSourceProblem, type KaynakIstemcisi } from '../kaynak/client.ts';
import { type GetirilenFihrist, getirGazeteFihristi } from '../kaynak/gazette.ts';
import { type IndirilenOzelgeler, indirOzelgeler } from '../kaynak/rulings.ts';
import { type EksikSayilar, getirEksikSayilar } from './missed-issues.ts';
import { okuTaramaDurumu } from './state.ts';

export type GazeteHazirligi =
  | { tur: 'fihrist'; fihrist: GetirilenFihrist }
  | { tur: 'hata'; durum: 'ag_kapali' | 'hata'; ileti: string }
  /** Read earlier today; what was found then still holds. */
  | { tur: 'onceki' };

export type OzelgeHazirligi =
  | {
      tur: 'tamam';
      indirilen: IndirilenOzelgeler;
      kanunNolari: string[];
      /** The newest ruling that was known before. */
      bilinenTarih: string | null;
    }
  | { tur: 'hata'; ileti: string }
  | { tur: 'atlandi'; ileti: string };

/** All that a scan has read, ready to be stored. */
export interface TaramaHazirligi {
  gazete: GazeteHazirligi;
  ozelge: OzelgeHazirligi;
  izlenenler: IzlenenBelge[];
  /** Issues that no scan has seen: of days on which the program didn't run, and repeated ones. */
  eksikSayilar?: EksikSayilar;
  /** The last attempt at the rulings failed a short while ago. */
  ozelgeErtelendi?: boolean;
  /** Nothing is to be done now, and why. */
  atla?: string;
}

export async function getirBugunku(
  client: KaynakIstemcisi,
  bugun: string,
): Promise<Exclude<GazeteHazirligi, { tur: 'onceki' }>> {
  try {
    return { tur: 'fihrist', fihrist: await getirGazeteFihristi(client, { bugun }) };
  } catch (error) {
    if (!isSourceProblem(error)) throw error;
    const closed = error instanceof KaynakHatasi && error.kod === 'ag_kapali';
    return { tur: 'hata', durum: closed ? 'ag_kapali' : 'hata', ileti: error.message };
  }
}

export const sonBilinenOzelgeTarihi = sonOzelgeTarihi;

const WAITING =
  'Özelge adımı az önce başarısız oldu; yeniden deneme için bekleniyor. Resmî Gazete bugün zaten okundu.';

/** `elle`: a user asks, so both sources are read whatever was read before. */
export async function getirTarama(
  client: KaynakIstemcisi,
  db: Db,
  now: Date,
  elle: boolean,
  hataMetni: (error: unknown) => string,
): Promise<TaramaHazirligi> {
  const previous = okuTaramaDurumu(db);
  const izlenenler = izlenenBelgeler(db);
  const bugun = localDateIso(now);
  const retries = !elle && previous.ozelge.durum === 'hata';
  const reuse = retries && previous.gazete.durum === 'tamam' && isToday(previous.zaman, bugun);
  const waits = retries && isRecent(previous, now);
  const failedBefore = { tur: 'hata', ileti: previous.ozelge.ileti } as const;
  if (reuse && waits)
    return {
      gazete: { tur: 'onceki' },
      ozelge: failedBefore,
      izlenenler,
      ozelgeErtelendi: true,
      atla: WAITING,
    };

  const gazete = reuse ? { tur: 'onceki' as const } : await getirBugunku(client, bugun);
  const read =
    gazete.tur === 'fihrist' ? { eksikSayilar: await getirEksikSayilar(client, db, gazete.fihrist) } : {};
  const rest = { gazete, izlenenler, ...read };
  if (gazete.tur === 'hata' && gazete.durum === 'ag_kapali')
    return { ...rest, ozelge: { tur: 'atlandi', ileti: 'Dış bağlantı kapalı; özelge listesine bakılmadı.' } };
  const kanunNolari = izlenenler.flatMap(({ tur, no }) => (tur === 'kanun' && no ? [no] : []));
  if (!kanunNolari.length)
    return {
      ...rest,
      ozelge: { tur: 'atlandi', ileti: 'İzleme listesinde numaralı kanun yok; özelge listesine bakılmadı.' },
    };
  if (waits) return { ...rest, ozelge: failedBefore, ozelgeErtelendi: true };
  return { ...rest, ozelge: await getirYeniOzelgeler(client, db, kanunNolari, previous, hataMetni) };
}

const isToday = (time: string | null, bugun: string): boolean =>
  time !== null && localDateIso(new Date(time)) === bugun;

function isRecent({ ozelgeDenemeZamani, zaman }: TaramaDurumu, now: Date): boolean {
  const last = ozelgeDenemeZamani ?? zaman;
  return last !== null && now.getTime() - Date.parse(last) < TARAMA.value.ozelgeYenidenDenemeDakika * 60_000;
}

/** The newest rulings on some laws, back to those that are known. */
async function getirYeniOzelgeler(
  client: KaynakIstemcisi,
  db: Db,
  kanunNolari: string[],
  { ozelgeSonKimlik }: TaramaDurumu,
  hataMetni: (error: unknown) => string,
): Promise<OzelgeHazirligi> {
  const known = sonBilinenOzelgeTarihi(db, kanunNolari);
  const { ozelgeEnCokSayfa } = TARAMA.value;
  try {
    const indirilen = await indirOzelgeler(client, {
      kanunNolari,
      sayfaSayisi: ozelgeEnCokSayfa,
      enCokKayit: ozelgeEnCokSayfa * GIB_OZELGE.value.sayfaBoyutu,
      // Other downloads store newer ones without those before them.
      sonrakiler: ozelgeSonKimlik ?? sonOzelgeKimligi(db),
      sayfaDevam(ozelgeler) {
        const oldest = ozelgeler.flatMap(({ tarih }) => tarih ?? []).sort()[0];
        return known !== null && oldest !== undefined && oldest > known;
      },
    });
    return { tur: 'tamam', indirilen, kanunNolari, bilinenTarih: known };
  } catch (error) {
    return { tur: 'hata', ileti: isSourceProblem(error) ? error.message : hataMetni(error) };
  }
}
