import { defined } from '../../money/defined.ts';
import { formatDateTR } from '../../text/dates.ts';

/** The public sources of legislation tracking. */
export const KAYNAKLAR = [
  { kod: 'resmi-gazete', ad: 'Resmî Gazete', aciklama: 'Günlük fihrist, sayılar ve başlık sayfaları' },
  { kod: 'mevzuat-gov', ad: 'Mevzuat Bilgi Sistemi', aciklama: 'Kanun ve diğer mevzuatın güncel metinleri' },
  { kod: 'gib', ad: 'GİB özelgeleri', aciklama: 'Gelir İdaresi Başkanlığının özelge listesi' },
] as const;

export type KaynakKodu = (typeof KAYNAKLAR)[number]['kod'];

/** How the last attempt to read a source ended. */
export interface KaynakDurumu {
  at: string;
  ok: boolean;
  /** Of a failure. */
  ileti: string | null;
}

export const KAYNAK_ADRESLERI = {
  resmiGazete: 'https://www.resmigazete.gov.tr/',
  mevzuat: 'https://www.mevzuat.gov.tr/',
  gib: 'https://www.gib.gov.tr',
  gibApi: 'https://gib.gov.tr/api/gibportal/mevzuat',
} as const;

export interface IstekSiniri {
  timeoutMs: number;
  maxBytes: number;
}

const MB = 1024 * 1024;

/** What one request may take. */
export const KAYNAK_SINIRLARI = defined(
  {
    gazeteSayfa: { timeoutMs: 30_000, maxBytes: 8 * MB },
    gazetePdf: { timeoutMs: 5 * 60_000, maxBytes: 150 * MB },
    gibListe: { timeoutMs: 60_000, maxBytes: 30 * MB },
    mevzuatMetin: { timeoutMs: 2 * 60_000, maxBytes: 40 * MB },
  },
  'Teknik sınır: fihrist 200 KB, en uzun kanun 2 MB tutar; resimli Gazete sayıları 100 MB’ı bulur.',
  '2026-01-01',
);

/** The page of a day's issue; that of the newest one without a date. */
export const resmiGazeteGunAdresi = (date: string | null): string =>
  KAYNAK_ADRESLERI.resmiGazete + (date ? formatDateTR(date) : '');
