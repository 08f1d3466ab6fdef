/*
 * Turns rows typed by hand into the same kind of source that an uploaded file gives. Amounts are
 * read first and their problems gathered over all rows; then parseManualEntry makes the outcome,
 * whose own errors also stop the entry. Either way, the user gets the problems together and no
 * draft is made of a part of the rows.
 */
import { exactText } from '#shared/belge/taninma/exact-amounts.ts';
import { type ManualRow, parseManualEntry } from '#shared/belge/taninma/manual-entry.ts';
import type { ParseHints, ParseOutcome } from '#shared/belge/taninma/outcome.ts';
import type { yuklemeElleGiris } from '#shared/contracts/belge/analiz-yukleme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { FieldIssue } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { formatInteger } from '#shared/text/display.ts';
import { amountOf } from './amounts.ts';
import { type DraftSource, withLines } from './create.ts';

type TypedRows = InputOf<typeof yuklemeElleGiris>['rows'];

/** Reads rows that a user typed. */
export const typedSource = (rows: TypedRows, hints: ParseHints): DraftSource => ({
  sourceType: 'elle',
  sourceLabel: `Elle giriş · ${formatInteger(rows.length)} satır`,
  outcome: withLines(readTyped(rows, hints)),
  originOverride: 'elle',
});

function readTyped(rows: TypedRows, hints: ParseHints): ParseOutcome {
  // Filled by amountOf while the rows are mapped, under paths such as `rows.0.debit`.
  const issues: FieldIssue[] = [];
  const readable = rows.map(
    ({ accountCode, accountName, debit, credit }, index): ManualRow => ({
      accountCode,
      accountName: accountName || accountCode,
      debitBalance: exactText(amountOf(debit, `rows.${index}.debit`, issues)),
      creditBalance: exactText(amountOf(credit, `rows.${index}.credit`, issues)),
    }),
  );
  // Has to come before the parsing, which would otherwise work with amounts that could not be
  // read. The first message stands for the whole, and the list goes along for the fields.
  const [first] = issues;
  if (first) throw new ZvError('DOGRULAMA', first.message, { issues });
  const outcome = parseManualEntry(readable, 'Elle giriş', hints);
  // An outcome without a result counts as one without errors here and is passed on.
  const errors = outcome.result?.parseErrors ?? [];
  if (errors.length)
    throw new ZvError(
      'DOGRULAMA',
      errors.map(({ rowNo, message }) => `Satır ${rowNo}: ${message}`).join(' '),
    );
  return outcome;
}
