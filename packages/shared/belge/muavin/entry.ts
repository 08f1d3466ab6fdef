import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';

/** A ledger movement as the aging, adat and reconciliation engines take it. */
export interface EngineEntry {
  id: string;
  batchId: string;
  rowNo?: number;
  accountCode: string;
  accountName?: string | null;
  counterpartyCode: string | null;
  counterpartyName?: string | null;
  txDate: string;
  debitMinor: bigint;
  creditMinor: bigint;
  description?: string | null;
  documentNo?: string | null;
  /** Why it may be older than its day: no earlier ledger explains an opening balance, or only what follows shows it. */
  ageUnknown?: 'acilis' | 'sonradan';
  /** Under which it stood before a new year gave its counterparty another code. */
  formerCodes?: readonly string[];
  /** One account holds it among the claims on several counterparties: only their entries give it its age. */
  isCollected?: true;
  /** The whole amount of an invoice or payment of which a new year carries on only what was open. */
  wholeMinor?: bigint;
}

type StoredEntry = Omit<EngineEntry, 'id' | 'debitMinor' | 'creditMinor'> & {
  id: number;
  debitMinor: number;
  creditMinor: number;
};

export const toEngineEntry = (row: StoredEntry): EngineEntry => ({
  ...row,
  id: String(row.id),
  debitMinor: BigInt(row.debitMinor),
  creditMinor: BigInt(row.creditMinor),
});

export const entryNet = ({
  debitMinor,
  creditMinor,
}: Pick<EngineEntry, 'debitMinor' | 'creditMinor'>): bigint => debitMinor - creditMinor;

/** As it was booked, whatever of it is left. */
export const wholeNet = (entry: EngineEntry): bigint => entry.wholeMinor ?? entryNet(entry);

export const ledgerKeyOf = ({ counterpartyCode, accountCode }: EngineEntry): string =>
  counterpartyCode?.trim() || accountCode;

/** What a counterparty is called whose code a new year has given to another, while nobody knows his new one. */
export const keyOfYear = (key: string, lastDay: string): string => `${key} (${lastDay.slice(0, 4)})`;

/** Three characters of the series, the year and nine digits. */
const EINVOICE_NUMBER = /\b[A-Z\d]{3}20\d{11}\b/i;

/** Where the document number is the voucher's, the invoice's often stands in the description. */
export const numberOf = ({
  documentNo,
  description,
}: Pick<EngineEntry, 'documentNo' | 'description'>): string | null =>
  EINVOICE_NUMBER.exec(`${documentNo} ${description}`)?.[0] ?? (documentNo?.trim() || null);

const DESCRIPTION_LENGTH = 60;

export function entrySource(entry: EngineEntry): SourceRef {
  const label = [entry.documentNo, entry.description?.slice(0, DESCRIPTION_LENGTH)]
    .filter(Boolean)
    .join(' · ');
  return src('kayit', entry.id, label || 'Muavin hareketi', {
    table: 'ledger_entries',
    date: entry.txDate,
    amount: fromMinor(entryNet(entry)),
  });
}
