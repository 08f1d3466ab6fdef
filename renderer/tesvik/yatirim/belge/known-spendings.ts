import type { ParsedImportRow } from '#shared/belge/imports/import-spec.ts';
import type { TesvikHarcamasi } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { valueKey } from '#shared/text/folding.ts';

const BEFORE_INVOICE = ' · ';

export const descriptionOf = ({ aciklama, fatura }: ParsedImportRow['typed']): string | null =>
  [aciklama, fatura].filter(Boolean).join(BEFORE_INVOICE) || null;

/** Whether a spending that was typed may be a row's invoice: it names its number, or none. */
function mayBe(description: string | null, invoice: string | undefined): boolean {
  // The import itself knows the rows of earlier files.
  if (!invoice || description?.includes(BEFORE_INVOICE)) return false;
  const text = valueKey(description);
  return text.includes(valueKey(invoice)) || !/\d{3}/.test(text);
}

/** The rows of a file whose invoice nobody has typed before; each spending stands for one of them. */
export function withoutKnown<Row extends Pick<ParsedImportRow, 'typed'>>(
  rows: readonly Row[],
  spendings: readonly Pick<TesvikHarcamasi, 'spentOn' | 'amountMinor' | 'description'>[],
): Row[] {
  const left = [...spendings];
  return rows.filter(({ typed: { tarih, tutar, fatura } }) => {
    const at = left.findIndex(
      ({ spentOn, amountMinor, description }) =>
        spentOn === tarih && amountMinor === Number(tutar) && mayBe(description, fatura),
    );
    if (at >= 0) left.splice(at, 1);
    return at < 0;
  });
}
