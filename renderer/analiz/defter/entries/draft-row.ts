import { rateFromText } from '#kit/fields/rate-from-text.ts';
import type { BookDocumentType, BookEntryKind, ExpenseCategory } from '#shared/analiz/defter/entries.ts';
import type { BookEntryInput } from '#shared/contracts/analiz/defter.ts';
import { bigIntToMinor } from '#shared/money/minor.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { BOS_ALAN_KURALI, tryParseMoneyText } from '#shared/text/money-input.ts';

/** A line of the quick entry form, as it is typed. */
export interface DraftRow {
  key: number;
  entryDate: string;
  kind: BookEntryKind;
  documentType: BookDocumentType;
  documentNo: string;
  description: string;
  amount: string;
  vatRate: string;
  vat: string;
  vatWithheld: string;
  withholding: string;
  collected: boolean;
  expenseCategory: ExpenseCategory | '';
}

export const newRow = (key: number, entryDate: string, kind: BookEntryKind): DraftRow => ({
  key,
  entryDate,
  kind,
  documentType: kind === 'gelir' ? 'e_smm' : 'fatura',
  documentNo: '',
  description: '',
  amount: '',
  vatRate: '20',
  vat: '',
  vatWithheld: '0',
  withholding: '0',
  collected: true,
  expenseCategory: '',
});

const MIN_DESCRIPTION = 2;

/** The kuruş of an amount; raises what is wrong with it. */
function minorOf(text: string, name: string, whenEmpty: string): number {
  const read = tryParseMoneyText(text);
  if (!read.ok) throw new RangeError(name + read.message);
  if (read.minor === null) throw new RangeError(name + whenEmpty);
  return bigIntToMinor(read.minor);
}

function vatRateOf(text: string): string {
  if (!text.trim()) throw new RangeError(`KDV oranı: ${BOS_ALAN_KURALI}`);
  const rate = rateFromText(text);
  if (rate === null) throw new RangeError('KDV oranı 0 ile 100 arasında olmalıdır.');
  return rate;
}

/** The entry that a line says; raises the first thing that is wrong with it. */
function entryOf(row: DraftRow): BookEntryInput {
  const { entryDate, kind, documentType, collected, expenseCategory } = row;
  const description = row.description.trim();
  if (!entryDate) throw new RangeError('tarih seçin.');
  if (description.length < MIN_DESCRIPTION) throw new RangeError('açıklama yazın.');
  return {
    entryDate,
    kind,
    documentType,
    documentNo: row.documentNo.trim() || null,
    description,
    amountMinor: minorOf(row.amount, '', 'tutarı yazın.'),
    vatRate: vatRateOf(row.vatRate),
    vatMinor: minorOf(row.vat, 'KDV tutarı: ', vatHint(row) ?? BOS_ALAN_KURALI),
    vatWithheldMinor: minorOf(row.vatWithheld, 'tevkif edilen KDV: ', BOS_ALAN_KURALI),
    withholdingMinor: minorOf(row.withholding, 'stopaj: ', BOS_ALAN_KURALI),
    collected: kind === 'gelir' ? collected : true,
    expenseCategory: kind === 'gider' && expenseCategory ? expenseCategory : null,
  };
}

const KURUS_PER_LIRA = 100;

/** What the rate makes of a line's amount, where another VAT or none stands there. */
export function vatHint({ kind, amount, vatRate, vat }: DraftRow): string | null {
  const [base, typed] = [tryParseMoneyText(amount), tryParseMoneyText(vat)];
  const rate = rateFromText(vatRate);
  if (!base.ok || base.minor === null || !typed.ok || rate === null) return null;
  const due = Math.round(Number(base.minor) * Number(rate));
  // A car's VAT belongs to its price, and what isn't deductible has none.
  const isLeftOut = typed.minor === 0n && (kind === 'demirbas' || kind === 'kkeg');
  return !due || isLeftOut || Math.abs(due - Number(typed.minor ?? 0n)) <= KURUS_PER_LIRA
    ? null
    : `Bu oranla KDV ${formatMoneyMinor(due)} eder; KDV yoksa oranı da 0 yazın.`;
}

/** All lines as entries, or what is wrong with the first that can't be one. */
export function convert(rows: readonly DraftRow[]): { rows: BookEntryInput[] } | { message: string } {
  const entries: BookEntryInput[] = [];
  for (const [index, row] of rows.entries())
    try {
      entries.push(entryOf(row));
    } catch (error) {
      if (!(error instanceof RangeError)) throw error;
      return { message: `${index + 1}. satır: ${error.message}` };
    }
  return { rows: entries };
}
