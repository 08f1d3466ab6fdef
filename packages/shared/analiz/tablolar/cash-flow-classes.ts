/*
 * Defines the classes of the direct cash flow in one table and derives the code types, the class
 * objects, the code list and the label lookup from it. A row added or removed there reaches them
 * all, in the same order.
 */
import { defined } from '../../money/defined.ts';

/**
 * Columns go by position: code, long label, short label, activity. Swapping the two labels would
 * still compile. `as const` keeps the literal values; without it the derived code and activity
 * types would widen to string.
 */
const CLASSES = [
  ['MUSTERI_TAHSILAT', 'Müşterilerden tahsilatlar', 'Müşteri tahsilatı', 'ISLETME'],
  ['TEDARIKCI_ODEME', 'Mal ve hizmet tedarikçilerine ödemeler', 'Tedarikçi ödemesi', 'ISLETME'],
  ['PERSONEL', 'Personele ve personel adına ödemeler', 'Personel', 'ISLETME'],
  ['VERGI_SGK', 'Vergi ve SGK ödemeleri', 'Vergi ve SGK', 'ISLETME'],
  ['KIRA', 'Kira ödemeleri', 'Kira', 'ISLETME'],
  ['FAIZ', 'Ödenen ve alınan faizler', 'Faiz', 'ISLETME'],
  ['DIGER', 'Diğer işletme nakit akışları (sınıflandırılamayan)', 'Diğer', 'ISLETME'],
  ['YATIRIM', 'Duran varlık alımları ve satışları', 'Yatırım', 'YATIRIM'],
  ['KREDI_ANAPARA', 'Kredi kullanımları ve anapara geri ödemeleri', 'Kredi anapara', 'FINANSMAN'],
  ['ORTAK', 'Ortaklarla işlemler (sermaye, kâr payı, ortak cari hesabı)', 'Ortak', 'FINANSMAN'],
] as const;

export type CashFlowClassCode = (typeof CLASSES)[number][0];
export type CashFlowActivity = (typeof CLASSES)[number][3];

export interface CashFlowClass {
  code: CashFlowClassCode;
  label: string;
  shortLabel: string;
  activity: CashFlowActivity;
}

/** The classes into which bank movements are sorted for a cash flow by the direct method. */
export const CASH_FLOW_CLASSES = defined<readonly CashFlowClass[]>(
  CLASSES.map(([code, label, shortLabel, activity]) => ({ code, label, shortLabel, activity })),
  'TMS 7 Nakit Akış Tabloları paragraf 10–17 (işletme, yatırım ve finansman faaliyetleri; doğrudan yöntemde brüt tahsilat ve ödemeler, paragraf 18–19) ve paragraf 31–33 (ödenen ve alınan faiz işletme ya da finansman faaliyetinde gösterilebilir; seçilen sınıflandırma dönemler arasında tutarlı uygulanır); BOBİ FRS Bölüm 7. Ortaklarla işlemler finansman faaliyetidir (TMS 7 paragraf 17).',
  '2026-10-21',
);

export const CASH_FLOW_CLASS_CODES: readonly CashFlowClassCode[] = CLASSES.map(([code]) => code);

/**
 * Holds the long labels, not the short ones. Keys are plain strings, so codes outside the table
 * compile as well but have no entry.
 */
export const CASH_FLOW_CLASS_LABELS: Readonly<Record<string, string>> = Object.fromEntries(
  CLASSES.map(([code, label]) => [code, label]),
);
