import type { ParsedImportRow } from '#shared/belge/imports/import-spec.ts';
import type { TesvikHarcamasi } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { BEFORE_INVOICE } from '#shared/tesvik/yatirim/belge/spendings.ts';
import { valueKey } from '#shared/text/folding.ts';

type Row = Pick<ParsedImportRow, 'typed'>;

export const descriptionOf = ({ aciklama, satici, fatura }: ParsedImportRow['typed']): string | null =>
  [aciklama || satici, fatura].filter(Boolean).join(BEFORE_INVOICE) || null;

/** Whether a spending may be a row's invoice: it names its number, or was typed without any. Else it is called the same. */
function mayBe(description: string | null, typed: Row['typed']): boolean {
  const { fatura: invoice } = typed;
  if (!invoice) return description === descriptionOf(typed);
  const [, imported] = description?.split(BEFORE_INVOICE) ?? [];
  if (imported) return valueKey(imported) === valueKey(invoice);
  const text = valueKey(description);
  return text.includes(valueKey(invoice)) || !/\d{3}/.test(text);
}

/**
 * The rows of a file whose invoice doesn't stand among the spendings, whatever it was called there; each spending stands
 * for one row, also for those that are `known` from an earlier file.
 */
export function withoutKnown<New extends Row>(
  rows: readonly New[],
  spendings: readonly Pick<TesvikHarcamasi, 'spentOn' | 'amountMinor' | 'description'>[],
  known: readonly Row[] = [],
): New[] {
  const left = [...spendings];
  const take = ({ typed }: Row, isIt: (description: string | null) => boolean): boolean => {
    const at = left.findIndex(
      ({ spentOn, amountMinor, description }) =>
        spentOn === typed.tarih && amountMinor === Number(typed.tutar) && isIt(description),
    );
    if (at >= 0) left.splice(at, 1);
    return at >= 0;
  };
  const byInvoice = (row: Row) => take(row, (description) => mayBe(description, row.typed));
  const renamed = known.filter(
    (row) => !take(row, (description) => description === descriptionOf(row.typed)),
  );
  renamed.forEach(byInvoice);
  return rows.filter((row) => !byInvoice(row));
}
