import type { Decimal } from './decimal.ts';

/** Where a value comes from. */
export interface SourceRef {
  kind: string;
  /** A record id, an account code or another key. */
  id: string;
  label: string;
  /** What this source contributes. */
  amount?: Decimal;
  date?: string;
  /** The table that holds the source record. */
  table?: string;
  /** For the user: why its amount may not belong into a sum, and how to settle that. No figure made of it is exact. */
  doubt?: string | undefined;
}

export const SOURCE_KIND_LABELS: Readonly<Record<string, string>> = {
  mizan: 'Mizan satırı',
  tablo: 'Mali tablo satırı',
  kayit: 'Kayıt',
  taksit: 'Taksit',
  odeme: 'Ödeme',
  bakiye: 'Bakiye',
  kur: 'Kur',
  parametre: 'Parametre',
  girdi: 'Kullanıcı girdisi',
  hesap: 'Ara hesap',
};

export const src = (
  kind: string,
  id: string,
  label: string,
  extras?: Pick<SourceRef, 'amount' | 'date' | 'table' | 'doubt'>,
): SourceRef => ({ kind, id, label, ...extras });
