// A plan that is being prepared: its rows are texts until it is saved.
import { PARTS_ABOVE_TOTAL, partsExceedTotal } from '#shared/banka/kayit/rules.ts';
import type { PlanLine } from '#shared/contracts/banka/products.ts';
import { refusal } from '#shared/errors/zv-error.ts';
import { bigIntToMinor } from '#shared/money/minor.ts';
import { type AmountRules, tryParseMoneyText } from '#shared/text/money-input.ts';

/**
 * Each key names a text cell in ProposalRow and, with "Minor" added, an amount of the instalment.
 * The order is also that of the table columns and of pasted cells.
 */
export const AMOUNT_COLUMNS = [
  ['total', 'Taksit tutarı'],
  ['principal', 'Anapara'],
  ['interest', 'Faiz'],
  ['commission', 'Komisyon'],
  ['other', 'Diğer'],
] as const;

export type ProposalRow = Record<'due' | (typeof AMOUNT_COLUMNS)[number][0], string>;

export const EMPTY_ROW: ProposalRow = {
  due: '',
  total: '',
  principal: '',
  interest: '',
  commission: '',
  other: '',
};

/** The kuruş of a typed amount; `wording` says of which amount a refusal speaks. */
function minorOf(text: string, wording: (message: string) => string, rules?: AmountRules): number | null {
  const read = tryParseMoneyText(text, rules);
  if (!read.ok) throw refusal(wording(read.message));
  // Null passes through, so a part left empty stays distinct from a part of zero.
  return read.minor === null ? null : bigIntToMinor(read.minor);
}

export function installmentAmountOf(text: string): number {
  // Signed input is allowed so that a negative amount gets past the parser and meets the refusal
  // below; String leaves the parser's own message unchanged.
  const minor = minorOf(text, String, { signed: true });
  // "!minor" covers both null and 0.
  if (!minor || minor < 0) throw refusal('Taksit tutarını yazın.');
  return minor;
}

/** Stops at the first row that can't be saved, and names it. */
export function planLinesOf(rows: readonly ProposalRow[]): PlanLine[] {
  if (!rows.length) throw refusal('Plan en az bir taksit içermelidir.');
  return rows.map((row, index) => {
    const about = (message: string) => `${index + 1}. taksit: ${message}`;
    if (!row.due) throw refusal(about('vade tarihini seçin.'));
    // Ignores the parser's message, so an unreadable total and a missing or zero one are refused
    // in the same words.
    const noTotal = () => about('taksit tutarını yazın.');
    const totalMinor = minorOf(row.total, noTotal);
    if (!totalMinor) throw refusal(noTotal());
    const line = {
      dueDate: row.due,
      totalMinor,
      principalMinor: minorOf(row.principal, about),
      interestMinor: minorOf(row.interest, about),
      commissionMinor: minorOf(row.commission, about),
      otherMinor: minorOf(row.other, about),
      paid: false,
    };
    // With a total of 100, parts of 80 and 30 come to 110 and are refused.
    if (partsExceedTotal(line)) throw refusal(about(PARTS_ABOVE_TOTAL));
    return line;
  });
}
