// What the rules about single vouchers share: which lines are one voucher, and how a finding names them.
import { figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { formatInteger } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';

export interface VoucherLine {
  txDate: string;
  documentNo: string | null;
  accountCode: string;
  accountName: string | null;
  description: string | null;
  debitMinor: number;
  creditMinor: number;
}

/** Without a document number it is the whole day. */
export const voucherOf = ({ txDate, documentNo }: VoucherLine) => `${txDate} ${documentNo?.trim() ?? ''}`;
export const sum = (lines: readonly VoucherLine[], side: 'debitMinor' | 'creditMinor') =>
  lines.reduce((all, line) => all + line[side], 0);
export const under = (lines: readonly VoucherLine[], accounts: RegExp) =>
  lines.filter(({ accountCode }) => accounts.test(accountCode));
/** Else the ledger lacks some accounts, perhaps those that matter. */
export const isWhole = (lines: readonly VoucherLine[]) =>
  sum(lines, 'debitMinor') === sum(lines, 'creditMinor');

/** A line's own voucher has a number; of a whole day the text tells what belongs to it. */
export const belongsTo = (line: VoucherLine, cost: VoucherLine) =>
  Boolean(cost.documentNo?.trim()) ||
  (Boolean(cost.description?.trim()) && line.description === cost.description);

const amountOf = (line: VoucherLine) => line.debitMinor || line.creditMinor;
/** Whether one line has the other's amount on the other side of its account. */
export const isOpposite = (one: VoucherLine, other: VoucherLine) =>
  one.accountCode === other.accountCode &&
  one.debitMinor === other.creditMinor &&
  one.creditMinor === other.debitMinor;

/** Whether a later voucher took a line back: it has both sides the other way round, though perhaps others beside them. */
export const isTakenBack = (line: VoucherLine, days: readonly VoucherLine[]): boolean => {
  const voucher = days.filter((one) => voucherOf(one) === voucherOf(line) && belongsTo(one, line));
  const isOnOtherSide = (one: VoucherLine) => one.debitMinor > 0 !== line.debitMinor > 0;
  const partners = new Set(voucher.filter(isOnOtherSide).map(({ accountCode }) => accountCode));
  return days.some(
    (back) =>
      back.txDate >= line.txDate &&
      isOpposite(line, back) &&
      days.some(
        (one) =>
          voucherOf(one) === voucherOf(back) &&
          belongsTo(one, back) &&
          partners.has(one.accountCode) &&
          !isOnOtherSide(one) &&
          amountOf(one) >= amountOf(back),
      ),
  );
};

/** Whether a cost stands there whole: no part is on those accounts, by its voucher or by one that has moved it since. */
export function isLeftWhole(cost: VoucherLine, days: readonly VoucherLine[], elsewhere: RegExp): boolean {
  const voucher = days.filter((line) => voucherOf(line) === voucherOf(cost));
  const isParted = under(voucher, elsewhere).some(
    (line) => belongsTo(line, cost) || line.creditMinor === cost.debitMinor,
  );
  const isMoved = days.some(
    (line) =>
      line.txDate >= cost.txDate &&
      line.creditMinor > 0 &&
      line.accountCode === cost.accountCode &&
      under(days, elsewhere).some(
        (other) =>
          other.debitMinor > 0 &&
          voucherOf(other) === voucherOf(line) &&
          (belongsTo(other, line) || other.debitMinor === line.creditMinor),
      ),
  );
  return isWhole(voucher) && !isParted && !isMoved && !isTakenBack(cost, days);
}

const SHOWN = 3;
export const listed = (texts: readonly string[]) =>
  `${texts.slice(0, SHOWN).join('; ')}${texts.length > SHOWN ? ` ve ${formatInteger(texts.length - SHOWN)} kayıt daha` : ''}`;
export const tutar = (label: string, minor: number) => ({
  label,
  figure: toFigureDto(figure(fromMinor(minor), [], { unit: 'para' })),
});
export const labelOf = ({ accountCode, accountName }: VoucherLine) =>
  `${accountCode} ${accountName ?? ''}`.trim();
export const monthOfLine = ({ txDate }: VoucherLine) => txDate.slice(0, 7);
export const textOf = ({ accountName, description }: VoucherLine) =>
  foldChars(`${accountName ?? ''} ${description ?? ''}`);
