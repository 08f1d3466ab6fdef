// What only the whole sheet tells of its balances.

import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, moneyEquals, ZERO } from '../../../money/decimal.ts';
import { isContraItem, sideOfItem } from '../kalemler/statement-line.ts';
import { onItsSide } from './account-rows.ts';

/**
 * Some programs count the opening entry among the turnovers, others list it beside them. An opening balance larger than
 * the turnover of its side can't be part of it. `openings` are debit less credit, by row number.
 */
export function withOpeningBalances(
  lines: ParsedMizanLine[],
  openings: ReadonlyMap<number, Decimal>,
): ParsedMizanLine[] {
  const standApart = lines.some(({ rowNo, debitTotal, creditTotal }) => {
    const opening = openings.get(rowNo);
    return opening?.abs().greaterThan((opening.isNegative() ? creditTotal : debitTotal) ?? ZERO);
  });
  if (!standApart) return lines;
  return lines.map((line) => ({
    ...line,
    ...onItsSide(line.debitBalance.minus(line.creditBalance).plus(openings.get(line.rowNo) ?? ZERO)),
  }));
}

/** The account's usual side: contra accounts stand on the other one. */
export const normalSign = (accountCode: string, accountName: string): 1 | -1 =>
  sideOfItem(accountCode, isContraItem(accountCode, accountName)) === 'borc' ? 1 : -1;

const isCreditAccount = (code: string) => /^([3-5]|60)/.test(code);

/** Hardly an account of sound books stands on the other side. */
const UNUSUAL_SHARE = 0.8;
const FEWEST_SIGNED = 5;

/** Some lists print what is owed with a plus and assets with a minus. */
function withDebitsPositive(
  lines: ParsedMizanLine[],
  balances: ReadonlyMap<number, Decimal>,
): ParsedMizanLine[] {
  const signed = lines.filter(({ rowNo }) => balances.get(rowNo)?.isZero() === false);
  const unusual = signed.filter(
    ({ rowNo, accountCode, accountName }) =>
      balances.get(rowNo)?.isNegative() === (normalSign(accountCode, accountName) === 1),
  );
  if (signed.length < FEWEST_SIGNED || unusual.length < signed.length * UNUSUAL_SHARE) return lines;
  return lines.map((line) => ({ ...line, ...onItsSide(line.creditBalance.minus(line.debitBalance)) }));
}

/** Share of accounts with a minus among those with a balance. */
const negativeShare = (signed: readonly Decimal[]) =>
  signed.filter((balance) => balance.isNegative()).length / (signed.length || 1);

const MOST_REVERSED = 1 - UNUSUAL_SHARE;

/**
 * Statements print both sides with a plus and what lowers a side with a minus: then the section tells the side. Only
 * where what lowers it has a plus, too, the account does.
 */
function withStatementSigns(
  lines: ParsedMizanLine[],
  balances: ReadonlyMap<number, Decimal>,
): ParsedMizanLine[] | null {
  const signed = lines.flatMap((line) => {
    const balance = balances.get(line.rowNo);
    const usual = normalSign(line.accountCode, line.accountName);
    const section = /^[3-6]/.test(line.accountCode) ? -1 : 1;
    const isIncome = line.accountCode.startsWith('6');
    return balance && !balance.isZero() ? [{ line, balance, usual, section, isIncome }] : [];
  });
  const balancesOf = (wanted: (own: (typeof signed)[number]) => boolean) =>
    signed.filter(wanted).map(({ balance }) => balance);
  const plain = [1, -1].map((side) =>
    balancesOf(({ usual, section }) => usual === section && usual === side),
  );
  if (plain.some((own) => !own.length || negativeShare(own) > MOST_REVERSED)) return null;
  const hasMinus = [false, true].map(
    (isIncome) =>
      negativeShare(balancesOf((own) => own.usual !== own.section && own.isIncome === isIncome)) > 0.5,
  );
  const nets = new Map(
    signed.map(({ line, balance, usual, section, isIncome }) => [
      line,
      balance.times(hasMinus[Number(isIncome)] ? section : usual),
    ]),
  );
  return lines.map((line) => ({ ...line, ...onItsSide(nets.get(line) ?? ZERO) }));
}

/**
 * Balances that are printed without any sign: the turnovers tell the side where only one leads from the opening balance
 * to the closing one, else it is the account's usual side.
 */
export function withUsualSides(
  lines: ParsedMizanLine[],
  balances: ReadonlyMap<number, Decimal>,
  openings: ReadonlyMap<number, Decimal>,
): ParsedMizanLine[] {
  const isUnsigned =
    ![...balances.values()].some((balance) => balance.isNegative()) &&
    lines.some(
      ({ rowNo, accountCode }) => isCreditAccount(accountCode) && balances.get(rowNo)?.greaterThan(0),
    );
  const hasTurnovers = lines.some(
    ({ debitTotal, creditTotal }) => debitTotal?.isZero() === false || creditTotal?.isZero() === false,
  );
  if (!isUnsigned)
    return (hasTurnovers ? null : withStatementSigns(lines, balances)) ?? withDebitsPositive(lines, balances);
  return lines.map((line) => {
    const balance = balances.get(line.rowNo) ?? ZERO;
    const turnover = (line.debitTotal ?? ZERO).minus(line.creditTotal ?? ZERO);
    const opening = openings.get(line.rowNo) ?? ZERO;
    const leads = (closing: Decimal) =>
      [opening, opening.negated()].some((opened) => moneyEquals(opened.plus(turnover), closing));
    const usual = balance.times(normalSign(line.accountCode, line.accountName));
    const isOther = hasTurnovers && !leads(usual) && leads(usual.negated());
    return { ...line, ...onItsSide(isOther ? usual.negated() : usual) };
  });
}

/** Where every credit balance has a minus, the minus only repeats the side. */
export function withPlainCredits(lines: ParsedMizanLine[]): ParsedMizanLine[] {
  const credits = lines.filter(({ creditBalance }) => !creditBalance.isZero());
  if (credits.length < 2 || !credits.every(({ creditBalance }) => creditBalance.isNegative())) return lines;
  return lines.map((line) => ({ ...line, creditBalance: line.creditBalance.abs() }));
}
