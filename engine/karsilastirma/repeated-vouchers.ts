// Payrolls and rents that are booked twice. They have no document of another's, whose number would tell.
import { fromMinor } from '#shared/money/minor.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { type FindingItem, ONEM_KARSILASTIRMA } from '../bulgu/item.ts';
import {
  belongsTo,
  isOpposite,
  isWhole,
  labelOf,
  monthOfLine,
  sum,
  textOf,
  tutar,
  under,
  type VoucherLine,
  voucherOf,
} from './voucher-lines.ts';

const MONTH_IN_DIGITS = /\b20\d\d\W(0?[1-9]|1[0-2])\b(?!\W\d)|(?<!\d\W)\b(0?[1-9]|1[0-2])\W20\d\d\b/;
const MONTH_BY_NAME = new RegExp(`\\b(?:${FOLDED_MONTH_NAMES.join('|')})`);

/** The copy of November's payroll may be booked in December. */
function monthMeant(line: VoucherLine): number {
  const text = foldChars(line.description ?? '');
  const [, after, before] = MONTH_IN_DIGITS.exec(text) ?? [];
  const name = MONTH_BY_NAME.exec(text)?.[0];
  return (
    Number(after ?? before ?? 0) ||
    FOLDED_MONTH_NAMES.indexOf(name ?? '') + 1 ||
    Number(line.txDate.slice(5, 7))
  );
}

const amountOf = (line: VoucherLine) => `${line.accountCode} ${line.debitMinor} ${line.creditMinor}`;
const placeOf = (line: VoucherLine) => `${monthMeant(line)} ${amountOf(line)}`;

/** What was withheld twice in a month, unless that is usual there: two landlords may get the same, and two workers. */
export function withheldTwice(withheld: readonly VoucherLine[]): VoucherLine[] {
  return [...Map.groupBy(withheld, ({ accountCode }) => accountCode).values()].flatMap((ofAccount) => {
    const repeated = [...Map.groupBy(ofAccount, placeOf).values()].filter((alike) => alike.length > 1).flat();
    const months = new Set(ofAccount.map(monthOfLine)).size;
    return months > 1 && new Set(repeated.map(monthMeant)).size * 2 > months ? [] : repeated;
  });
}

/** Of the lines that stand there twice, one copy. */
const copiesIn = (lines: readonly VoucherLine[]) =>
  [...Map.groupBy(lines, amountOf).values()].flatMap((alike) => alike.slice(0, Math.floor(alike.length / 2)));

/** A wage of its own, though it may come to as much. */
const EXTRA_WAGE = /\bikramiye/;
const COST = /^(?:7|63)/;

/** Of wages and rents somebody gets the rest: what is owed as tax alone is a duty, as each return's, and two of them may be equal. */
const isVoucherWithCost = (copy: readonly VoucherLine[]) =>
  isWhole(copy) &&
  sum(under(copy, COST), 'debitMinor') > sum(under(copy, /^360/), 'creditMinor') &&
  !copy.some((line) => EXTRA_WAGE.test(textOf(line)));

/** The vouchers of which a whole copy stands beside them and wasn't taken back. */
export function bookedTwice(withheld: readonly VoucherLine[], days: readonly VoucherLine[]): VoucherLine[][] {
  const byVoucher = Map.groupBy(days, voucherOf);
  const isTakenBack = (copy: readonly VoucherLine[]) =>
    [...byVoucher.values()].some((voucher) =>
      copy.every((line) => voucher.some((back) => isOpposite(line, back))),
    );
  const found = new Map<string, VoucherLine[]>();
  for (const alike of Map.groupBy(withheld, placeOf).values()) {
    const vouchers = [...new Set(alike.map(voucherOf))].flatMap((key) => byVoucher.get(key) ?? []);
    const own = vouchers.filter((line) =>
      alike.some((one) => voucherOf(one) === voucherOf(line) && belongsTo(line, one)),
    );
    // Each line may have a text of its own: then the day tells what is whole.
    const copy = [own, vouchers].map(copiesIn).find(isVoucherWithCost);
    if (copy && !isTakenBack(copy)) found.set(copy.map(placeOf).sort().join(), copy);
  }
  return [...found.values()];
}

export const repeatedVouchers = (copies: readonly (readonly VoucherLine[])[]): FindingItem[] =>
  copies.flatMap((copy) => {
    const [line] = under(copy, COST);
    if (!line) return [];
    const cost = sum(under(copy, COST), 'debitMinor');
    const [taxes, premiums] = [/^360/, /^361/].map((owed) => sum(under(copy, owed), 'creditMinor'));
    const tooMuch = [
      `gider ${formatTRY(fromMinor(cost))}`,
      taxes && `kesilen vergi ${formatTRY(fromMinor(taxes))}`,
      premiums && `sigorta primi ${formatTRY(fromMinor(premiums))}`,
    ].filter(Boolean);
    const text = line.description?.trim() || labelOf(line);
    return {
      anahtar: `iki-kez-kayit:${placeOf(line)}`,
      severity: ONEM_KARSILASTIRMA.fark,
      title: `İki kez yazılmış olabilir: ${text}, ${formatTRY(fromMinor(cost))}`,
      description: `${formatDateTR(line.txDate)} tarihli kaydın bütün satırları (${[...new Set(copy.map(({ accountCode }) => accountCode))].join(', ')}) aynı ay için aynı tutarlarla iki kez var. Biri tekrarsa ${tooMuch.join(', ')} fazladır.`,
      action:
        'Kayıtlara bakın: biri ötekinin tekrarıysa iptal edin, muhtasar ve prim hizmet beyannamesini kontrol edin. Ayrı kişilere aitse bulguyu kabul edin.',
      basis: 'VUK md. 217',
      figures: [tutar('İki kez yazılan gider', cost)],
      sourceRef: null,
    };
  });
