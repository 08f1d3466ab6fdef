// Where an accounting program keeps a single-entry book.
import { defined } from '../../money/defined.ts';

export const BOOK_SIDES = ['gelir', 'gider'] as const;
export type BookSide = (typeof BOOK_SIDES)[number];

export const SIDE_NAMES: Readonly<Record<BookSide, string>> = { gelir: 'Gelir', gider: 'Gider' };

/** For each role the names that its column may have, the likeliest first. */
const COMMON_COLUMNS = {
  total: ['Toplam'],
  month: ['Ay'],
  date: ['Islemtarihi', 'Tarih'],
  rate: ['Kdvorani'],
  withholding: ['Stopajtutari'],
  code: ['Kod'],
  approval: ['Onay'],
  type: ['Tip'],
};

export const ISLETME_DEFTERI_TABLOLARI = defined(
  {
    gelir: { table: 'gelirtablosu', net: ['Alinanucret'], vat: ['Hesaplanankdv'], ...COMMON_COLUMNS },
    gider: { table: 'gidertablosu', net: ['Masraflar'], vat: ['Indirilebilecekkdv'], ...COMMON_COLUMNS },
    yevmiye: 'yevmiye',
  },
  'Zirve firma-yıl veri tabanındaki işletme defteri tabloları; adlar programın sürümüne göre değişebilir ve doğrulanmalıdır.',
  '2026-10-18',
);
export type TableCandidate = (typeof ISLETME_DEFTERI_TABLOLARI.value)[BookSide];
