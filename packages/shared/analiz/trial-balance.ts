/**
 * Where the lines of a trial balance came from: the format of a file, a period column of a spread workbook, typed in,
 * read from an accounting program. "defter" marks a book anchor: it has no lines and only carries the analysis run of a
 * company that keeps single-entry books.
 */
export const TRIAL_BALANCE_SOURCES = [
  'xlsx',
  'xls',
  'csv',
  'pdf',
  'spread',
  'elle',
  'sql',
  'defter',
] as const;
export type TrialBalanceSource = (typeof TRIAL_BALANCE_SOURCES)[number];

/** A source that an older program wrote and this one doesn't know counts as typed in: nothing more is known of it. */
export const sourceTypeOf = (stored: string | null | undefined): TrialBalanceSource =>
  TRIAL_BALANCE_SOURCES.find((source) => source === stored) ?? 'elle';

/** What was read is a trial balance, not the statements that were made from one. */
export const ACCOUNT_LINE_KINDS = ['MIZAN', 'ELLE'] as const;

/** The factor by which the amounts of a source were multiplied when they were stored. */
export const AMOUNT_SCALES = ['1', '1000', '1000000'] as const;
export type AmountScale = (typeof AMOUNT_SCALES)[number];

export const TRIAL_BALANCE_STATUSES = ['taslak', 'analiz_edildi', 'reddedildi'] as const;
export type TrialBalanceStatus = (typeof TRIAL_BALANCE_STATUSES)[number];

export const TRIAL_BALANCE_SOURCE_LABELS: Readonly<Record<TrialBalanceSource, string>> = {
  xlsx: 'Excel dosyası',
  xls: 'Excel dosyası',
  csv: 'CSV dosyası',
  pdf: 'PDF dosyası',
  spread: 'Spread şablonu',
  elle: 'Elle giriş',
  sql: 'Muhasebe programı',
  defter: 'Defter kayıtları',
};

export const TRIAL_BALANCE_STATUS_LABELS: Readonly<Record<TrialBalanceStatus, string>> = {
  taslak: 'Taslak',
  analiz_edildi: 'Analiz edildi',
  reddedildi: 'Reddedildi',
};
