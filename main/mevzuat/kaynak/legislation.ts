// Downloads the text of a law or regulation from the legislation portal.
import type { MevzuatKaynakBicimi } from '#shared/mevzuat/kayit/kinds.ts';
import type { AyristirilmisMevzuat } from '#shared/mevzuat/kayit/parsed.ts';
import { KaynakBicimiHatasi, KaynakHatasi } from '#shared/mevzuat/kaynak/hatalar.ts';
import { KAYNAK_ADRESLERI, KAYNAK_SINIRLARI } from '#shared/mevzuat/kaynak/kaynaklar.ts';
import {
  basvuruOlustur,
  type IndirilebilirTur,
  kaynakAnahtariOf,
  type MevzuatBasvurusu,
  mevzuatMetinAdresi,
  mevzuatSayfaAdresi,
} from '#shared/mevzuat/kaynak/metin/basvuru.ts';
import { detectFileFormat, sha256Hex } from '#workers/parse/file-format.ts';
import type { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { KaynakIstemcisi } from './client.ts';

export interface IndirilenMevzuat {
  parsed: AyristirilmisMevzuat;
  kaynakAnahtari: string;
  /** The page that the portal shows of the text. */
  resmiUrl: string;
  indirmeUrl: string;
  kaynakBicimi: Extract<MevzuatKaynakBicimi, 'pdf' | 'html'>;
  kaynakSha256: string;
  bayt: number;
}

export interface MevzuatIstegi {
  tur: IndirilebilirTur;
  no: string;
}

type Okuyucu = Pick<ParseWorkerClient, 'run'>;

/** No other form or place helps when the portal can't be reached at all. */
const STOPS: readonly string[] = ['ag_kapali', 'zaman_asimi', 'izin_yok'];

/** The portal answered, but not with a text. */
const isMissing = (error: unknown): boolean =>
  error instanceof KaynakBicimiHatasi ||
  (error instanceof KaynakHatasi && ['bulunamadi', 'bicim'].includes(error.kod));

export async function indirMevzuatMetni(
  client: KaynakIstemcisi,
  istek: MevzuatIstegi,
  worker: Okuyucu,
): Promise<IndirilenMevzuat> {
  // It becomes a part of the address.
  if (!/^\d{1,6}$/.test(istek.no))
    throw new KaynakHatasi(
      'izin_yok',
      'Belge numarası yalnız rakamlardan oluşur; numarayı düzeltip yeniden deneyin.',
    );
  let first: unknown;
  for (const basvuru of basvuruOlustur(istek.tur, istek.no)) {
    const answer = await birYerden(client, basvuru, istek, worker);
    if ('parsed' in answer) return answer;
    first ??= answer.error;
    if (!answer.missing) break;
  }
  throw first;
}

/** The portal's PDF, or its Word form when that can't be used. */
async function birYerden(
  client: KaynakIstemcisi,
  basvuru: MevzuatBasvurusu,
  istek: MevzuatIstegi,
  worker: Okuyucu,
): Promise<IndirilenMevzuat | { error: unknown; missing: boolean }> {
  try {
    return await pdfdenAyristir(client, basvuru, istek, worker);
  } catch (pdfError) {
    if (pdfError instanceof KaynakHatasi && STOPS.includes(pdfError.kod)) throw pdfError;
    try {
      return await docdenAyristir(client, basvuru, istek, worker);
    } catch (docError) {
      // That a PDF is no longer one says more than that there is no Word form either.
      const error = pdfError instanceof KaynakBicimiHatasi ? pdfError : docError;
      return { error, missing: isMissing(pdfError) && isMissing(docError) };
    }
  }
}

export const pdfdenAyristir = (
  client: KaynakIstemcisi,
  basvuru: MevzuatBasvurusu,
  istek: MevzuatIstegi,
  worker: Okuyucu,
): Promise<IndirilenMevzuat> =>
  ayristir(client, basvuru, istek, worker, {
    bicim: 'pdf',
    adres: mevzuatMetinAdresi(basvuru, 'pdf'),
    kaynak: 'Mevzuat Bilgi Sistemi PDF',
    accept: 'application/pdf,*/*;q=0.8',
    kusur: (bytes) => (detectFileFormat(bytes) === 'pdf' ? null : 'İndirilen dosya bir PDF değil.'),
  });

const HTML_HEAD_BYTES = 2000;

export const docdenAyristir = (
  client: KaynakIstemcisi,
  basvuru: MevzuatBasvurusu,
  istek: MevzuatIstegi,
  worker: Okuyucu,
): Promise<IndirilenMevzuat> =>
  ayristir(client, basvuru, istek, worker, {
    bicim: 'html',
    adres: mevzuatMetinAdresi(basvuru, 'doc'),
    kaynak: 'Mevzuat Bilgi Sistemi Word-HTML',
    accept: 'text/html,application/msword;q=0.9,*/*;q=0.8',
    kusur: (bytes) =>
      /<html/i.test(Buffer.from(bytes.subarray(0, HTML_HEAD_BYTES)).toString('latin1'))
        ? null
        : 'İndirilen dosya HTML içermiyor.',
  });

interface Bicim {
  bicim: IndirilenMevzuat['kaynakBicimi'];
  adres: string;
  /** Names the form in a message. */
  kaynak: string;
  accept: string;
  /** What is wrong with the file, before it is read. */
  kusur(bytes: Uint8Array): string | null;
}

async function ayristir(
  client: KaynakIstemcisi,
  basvuru: MevzuatBasvurusu,
  { tur, no }: MevzuatIstegi,
  worker: Okuyucu,
  { bicim, adres, kaynak, accept, kusur }: Bicim,
): Promise<IndirilenMevzuat> {
  const { bytes } = await client.getir(adres, {
    headers: { Accept: accept, Referer: KAYNAK_ADRESLERI.mevzuat },
    ...KAYNAK_SINIRLARI.value.mevzuatMetin,
  });
  const neden = kusur(bytes);
  if (neden) throw new KaynakBicimiHatasi(kaynak, neden);
  const okuma = await worker.run('mevzuatOku', {
    bytes,
    bicim,
    ipuclari: { turIpucu: tur, numaraIpucu: no },
  });
  if (okuma.durum === 'okunamadi') throw new KaynakBicimiHatasi(kaynak, okuma.neden);
  return {
    parsed: okuma.parsed,
    kaynakAnahtari: kaynakAnahtariOf(basvuru),
    resmiUrl: mevzuatSayfaAdresi(basvuru),
    indirmeUrl: adres,
    kaynakBicimi: bicim,
    kaynakSha256: sha256Hex(bytes),
    bayt: bytes.length,
  };
}
