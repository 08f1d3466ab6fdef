/*
 * Fetches the Resmî Gazete through the source client: the index of a day's or a repeated issue, a
 * PDF, or the text of an item's page. Addresses of PDFs and item pages are checked before the
 * request and the content after it, so a caller gets either usable content or an error. Each
 * result carries a SHA-256 by which it can be compared with an earlier download.
 */
import { gazeteSayfaAdresiGecerliMi, pdfAdresiMi } from '#shared/mevzuat/kaynak/gazete/adresler.ts';
import {
  type GazeteFihristi,
  kanonikGazeteFihristi,
  type MukerrerSayi,
  parseGazeteFihristi,
} from '#shared/mevzuat/kaynak/gazete/fihrist.ts';
import { KaynakBicimiHatasi, KaynakHatasi } from '#shared/mevzuat/kaynak/hatalar.ts';
import {
  KAYNAK_ADRESLERI,
  KAYNAK_SINIRLARI,
  resmiGazeteGunAdresi,
} from '#shared/mevzuat/kaynak/kaynaklar.ts';
import { htmlToText } from '#shared/mevzuat/metin/html-text.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { detectFileFormat, sha256Hex } from '#workers/parse/file-format.ts';
import { sha256Metin } from '../depo/records.ts';
import type { KaynakIstemcisi } from './client.ts';

export interface GetirilenFihrist {
  sayi: GazeteFihristi;
  kaynakUrl: string;
  sha256: string;
  /** The site still shows an earlier issue. */
  henuzYok: boolean;
}

const PAGE = {
  headers: { Accept: 'text/html,application/xhtml+xml' },
  ...KAYNAK_SINIRLARI.value.gazeteSayfa,
};

/**
 * Hashes the canonical form of the parsed index, not the page, so changes on the page that the
 * parser doesn't pick up leave the hash alone. henuzYok compares dates: asked for 2026-12-30 while
 * the page shows 2026-12-29, it is true.
 */
async function readIndex(
  client: KaynakIstemcisi,
  kaynakUrl: string,
  tarih: string,
): Promise<GetirilenFihrist> {
  const { bytes } = await client.getir(kaynakUrl, PAGE);
  const sayi = parseGazeteFihristi(new TextDecoder().decode(bytes));
  return {
    sayi,
    kaynakUrl,
    sha256: sha256Metin(kanonikGazeteFihristi(sayi)),
    henuzYok: sayi.tarih !== tarih,
  };
}

/** The index of a day's issue; today's without a date. */
export const getirGazeteFihristi = (
  client: KaynakIstemcisi,
  { tarih = null, bugun }: { tarih?: string | null; bugun: string },
): Promise<GetirilenFihrist> => readIndex(client, resmiGazeteGunAdresi(tarih), tarih ?? bugun);

/** The index of a repeated issue; none when there is no such issue: the site then shows its newest one. */
export async function getirMukerrerFihristi(
  client: KaynakIstemcisi,
  { tarih, no }: MukerrerSayi,
): Promise<GetirilenFihrist | null> {
  const address = `${KAYNAK_ADRESLERI.resmiGazete}fihrist?tarih=${tarih}&mukerrer=${no}`;
  const index = await readIndex(client, address, tarih);
  // Both checks are needed: the issue shown instead may be of another day or the ordinary one of
  // the same day, whose date matches but which has no mukerrer. The number asked for then goes
  // into the result.
  return index.henuzYok || !index.sayi.mukerrer ? null : { ...index, sayi: { ...index.sayi, mukerrer: no } };
}

/** An issue or an item of one, as PDF. */
export async function getirGazetePdfBaytlari(
  client: KaynakIstemcisi,
  address: string,
): Promise<{ bytes: Uint8Array; sha256: string }> {
  if (!gazeteSayfaAdresiGecerliMi(address) || !pdfAdresiMi(address))
    throw new KaynakHatasi(
      'izin_yok',
      'Bu adres bir Resmî Gazete PDF’i olarak tanınmadığı için indirilmedi.',
    );
  const { bytes } = await client.getir(address, {
    headers: { Accept: 'application/pdf,*/*;q=0.8' },
    ...KAYNAK_SINIRLARI.value.gazetePdf,
  });
  // The address only promises a PDF; the bytes decide, since a server can answer with an HTML page
  // under a .pdf address.
  if (detectFileFormat(bytes) !== 'pdf')
    throw new KaynakBicimiHatasi('Resmî Gazete PDF’i', 'İndirilen dosya bir PDF değil.');
  return { bytes, sha256: sha256Hex(bytes) };
}

/**
 * Counted without white space: a page with 119 such characters is refused, one with 120 is
 * accepted.
 */
const SHORTEST_PAGE = 120;

/** The text of an item's page. */
export async function getirGazeteSayfaMetni(
  client: KaynakIstemcisi,
  address: string,
): Promise<{ metin: string; sha256: string; bayt: number }> {
  // The reverse of the check for PDFs: a PDF address is refused here, and both refusals come
  // before any request.
  if (!gazeteSayfaAdresiGecerliMi(address) || pdfAdresiMi(address))
    throw new KaynakHatasi(
      'izin_yok',
      'Bu adres bir Resmî Gazete başlık sayfası olarak tanınmadığı için indirilmedi.',
    );
  const { bytes } = await client.getir(address, PAGE);
  const metin = htmlToText(decodeTextBytes(bytes));
  if (metin.replace(/\s/g, '').length < SHORTEST_PAGE)
    throw new KaynakBicimiHatasi(
      'Resmî Gazete başlık sayfası',
      'Sayfadan okunabilir metin çıkmadı (boş ya da beklenmeyen sayfa yapısı).',
    );
  // Hash and size belong to the downloaded bytes, not to the extracted text.
  return { metin, sha256: sha256Hex(bytes), bayt: bytes.length };
}
