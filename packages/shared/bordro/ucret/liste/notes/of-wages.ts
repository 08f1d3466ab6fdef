// What is said of the column that was taken as the gross pay.

import { readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { namesExtra } from '../columns/extras.ts';
import { netColumns } from '../columns/net-pay.ts';
import { minorIn } from '../columns/table.ts';
import { mayBeNetOf, STAMP, TAX } from '../columns/withheld.ts';
import { isGrossHeading, kindOfGross, RAISED } from '../earnings/gross-headings.ts';
import { partOf } from '../earnings/part-of-month.ts';
import { identityIn } from '../person/same-person.ts';
import { nameColumns } from '../sheet/workplaces.ts';
import { type Note, ofWholeMonth, type Told, titleOf, wageIn } from './told.ts';

const MONTHS_OF_YEAR = 12;
const NAMES_RAISE = /\b(zam|zamm\w*|artis\w*)\b/;
const HALF_A_PERCENT = 0.005;
const BANK_ACCOUNT = /\biban\b|^(banka )?hesap( no| numarasi)?$/;

export const withoutNames: Note = ({ taken: [first], titles, columns }) =>
  first &&
  !nameColumns(columns).length &&
  !identityIn(titles).of(first.row, '') &&
  'Listede ad soyad sütunu yok; her satır bir kişinin ücreti sayıldı.';

/** What nobody earns in a month all of them may in a year. */
export const yearlyWages: Note = (told) => {
  const [{ least }, whole] = [told.month, ofWholeMonth(told)];
  if (
    least.gross > 0 &&
    whole.length > 0 &&
    whole.every(({ row }) => wageIn(told, row) >= least.gross * MONTHS_OF_YEAR)
  )
    return `${titleOf(told, told.earnings.column)} bir ayın ücreti sayıldı, ama herkesinki asgari ücretin ${MONTHS_OF_YEAR} katından çok; yıllık ya da kuruşla yazılmışsa aylık tutarı yazın.`;
};

/** Those with other amounts. */
const otherWages = (told: Told): string[] =>
  told.headings.flatMap((heading, column) =>
    isGrossHeading(heading) &&
    column !== told.earnings.column &&
    told.taken.some(({ row }) => minorIn(row[column]) !== wageIn(told, row))
      ? [titleOf(told, column)]
      : [],
  );

export const otherGross: Note = (told) => {
  const others = otherWages(told);
  if (others.length && !told.earnings.proof && !told.base?.isMonthEnd)
    return `Ayın brütü ${titleOf(told, told.earnings.column)} sütunundan alındı; ${others.join(', ')} ayrıca eklenmedi.`;
};

/** "%15", 15 or 0,15; a raise in lira is more. */
function isShare(cell: Cell): boolean {
  const { value } = readNumber(typeof cell === 'string' ? cell.replace('%', '') : cell);
  return Boolean(value?.gt(0) && value.lte(100));
}

/** Another wage of his with the raise comes to what he is paid. */
function isRaisedBy(told: Told, row: Row, column: number): boolean {
  const share = minorIn(cellText(row[column]).replace('%', '')) / 100;
  const raised = 1 + (share <= 1 ? share : share / 100);
  return row.some((cell, at) => {
    const before = minorIn(cell);
    // A list gives whole per cents: the minimum wage of 2026 rose by 27,01.
    const slack = Math.max(before * HALF_A_PERCENT, 100);
    return at !== told.earnings.column && Math.abs(before * raised - wageIn(told, row)) <= slack;
  });
}

export const openRaises: Note = (told) => {
  const { headings, earnings, taken } = told;
  if (RAISED.includes(headings[earnings.column] ?? '') || otherWages(told).length) return null;
  const isOpen = (heading: string, row: Row, column: number) =>
    (isShare(row[column] ?? null) && !isRaisedBy(told, row, column)) ||
    (/\b(zam|artis) (tutar|miktar)/.test(heading) && minorIn(row[column]) > 0);
  const raises = headings.flatMap((heading, column) =>
    NAMES_RAISE.test(heading) && taken.some(({ row }) => isOpen(heading, row, column))
      ? [titleOf(told, column)]
      : [],
  );
  if (raises.length)
    return `${raises.join(', ')} ücrete uygulanmadı; ${titleOf(told, earnings.column)} zamdan önceki ücretse zamlısını yazın.`;
};

export const perhapsNet: Note = (told) => {
  const { earnings, headings, month } = told;
  const whole = ofWholeMonth(told);
  const title = titleOf(told, earnings.column);
  if (earnings.proof || earnings.kind !== 'wage' || /\bbrut\b/.test(headings[earnings.column] ?? ''))
    return null;
  // Among net wages nobody has just the gross minimum wage.
  if (whole.some(({ row }) => wageIn(told, row) === month.least.gross)) return null;
  // What a bank is told to pay is the net wage.
  if (headings.some((heading) => BANK_ACCOUNT.test(heading)))
    return `Listede banka hesabı var: ${title} brüt sayıldı; hesaba yatan net ücretse brütünü yazın.`;
  // A month's wage is agreed in whole lira; what taxes leave of it comes to them by chance only.
  const inKurus = whole.filter(({ row }) => wageIn(told, row) % 100 !== 0);
  if (inKurus.length * 2 > whole.length)
    return `${title} brüt sayıldı; tutarlar kuruşludur, net ücretse brütünü yazın.`;
  // Nobody's wage falls with all the others'.
  const known = whole.flatMap(({ name, grossMinor }) => {
    const before = month.paidBefore(name)?.wholeMonthMinor;
    return before && grossMinor ? [mayBeNetOf(grossMinor, before)] : [];
  });
  if (known.length && known.every(Boolean))
    return `${title} brüt sayıldı; son bordrodaki brütlerden düşük, net ücretse brütünü yazın.`;
};

export const wagesOfLastMonth: Note = (told) =>
  told.base?.isMonthEnd &&
  `${titleOf(told, told.earnings.column)} brüt ücret, ${titleOf(told, told.base.column)} sonraki ayın başındaki matrah sayıldı; önceki ayın ek ödemeleri ${told.headings.some(namesExtra) ? 'alınmadı' : 'brütün içindedir'}.`;

export const sharesOfMonth: Note = (told) =>
  told.earnings.byDays &&
  `${titleOf(told, told.earnings.column)} tam ayın ücreti sayıldı; brüt, prim gününe düşen paydır.`;

/** No sum shows whether a wage is that of the days. */
export const perhapsOfMonth: Note = (told) => {
  const { earnings, headings, base, taken } = told;
  const { kind, proof, byDays, isOfDays, column } = earnings;
  const isOpen =
    kind === 'wage'
      ? proof !== 'tax'
      : proof === 'sum' && !headings.some((heading) => kindOfGross(heading) === 'earned');
  // What taxes leave of it shows that it was paid; where that is another amount, whoever has it is named.
  const isTaxed =
    netColumns(headings).length > 0 && headings.some((heading) => TAX.test(heading) || STAMP.test(heading));
  if (
    isOpen &&
    !isTaxed &&
    !byDays &&
    !isOfDays &&
    !base?.isMonthEnd &&
    taken.some(({ days }) => partOf(days) < 1)
  )
    return `Tam ay çalışmayanlarda ${titleOf(told, column)} o günlerde hak edilen brüt sayıldı; tam ayın ücreti yazılıysa o günlerin brütüyle değiştirin.`;
};
