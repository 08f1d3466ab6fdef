// From which of a list's columns its amounts were read, and which say something that wasn't.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { cellText } from '../../../../sheets/sheet.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { namesExtra } from '../columns/extras.ts';
import { minorIn } from '../columns/table.ts';
import { namesBaseBefore, namesTaxBase } from '../columns/tax-base.ts';
import { namesDisabilityDiscount } from '../columns/withheld.ts';
import { isGrossHeading } from '../earnings/gross-headings.ts';
import { identityIn } from '../person/same-person.ts';
import { nameColumns } from '../sheet/workplaces.ts';
import { type Note, type Told, titleOf } from './told.ts';

/** Hours beside their pay, a month's base beside the cumulative one: what was read holds them. */
const standsInSum = (heading: string): boolean =>
  isGrossHeading(heading) || namesTaxBase(heading) || (heading !== 'prim' && namesExtra(heading));

const usedColumns = ({ found, list, taken, titles, headings, columns, reading, base }: Told) => [
  found.nature,
  taken.some(({ disabilityDegree }) => disabilityDegree) ? headings.findIndex(namesDisabilityDiscount) : -1,
  ...list.read,
  identityIn(titles).column,
  ...Object.values(columns),
  reading.earnings.column,
  ...reading.people.columns(),
  ...reading.bonuses,
  base?.column,
  base?.less,
];

export const unreadColumns: Note = (told) => {
  const { titles, headings, columns, list } = told;
  const used = usedColumns(told);
  const names = nameColumns(columns).map((column) => cellText(titles[column]));
  const unread = titles.flatMap((cell, column) => {
    const [title, heading] = [cellText(cell), headings[column] ?? ''];
    const some = (isMeant: (minor: number) => boolean) =>
      list.below.some((row) => isMeant(minorIn(row[column])));
    const isHeld =
      standsInSum(heading) &&
      !some((minor) => minor < 0) &&
      !(namesBaseBefore(heading) && some((minor) => minor > 0));
    return title &&
      !used.includes(column) &&
      // Those of an attendance sheet's days.
      !/^\d+$/.test(title) &&
      // What stands beside the names is no column of the file.
      !names.includes(title) &&
      !isHeld &&
      list.below.some((row) => cellText(row[column]))
      ? [title]
      : [];
  });
  if (unread.length) return `Şu sütunlar okunmadı: ${unread.join(', ')}.`;
};

/** Words alone may have told what a column is: so its user sees which of them make the amounts of the form. */
export function readFrom(rows: readonly StaffRow[], told: Told): string {
  const { titles, columns, earnings, base, reading } = told;
  const sumOf = (field: 'grossMinor' | 'extraPaymentsMinor' | 'carriedExtrasMinor') =>
    Number(sumMinor(rows.map((row) => row[field] ?? 0)));
  const paid = reading.bonuses.filter(
    (column) => !earnings.extras.some(({ parts }) => parts?.includes(column)),
  );
  const extras = sumOf('extraPaymentsMinor');
  const parts: [string, readonly (number | undefined)[], number | null][] = [
    ['brüt ücret', [earnings.column], sumOf('grossMinor')],
    ['ek ödeme', extras ? paid : [], extras],
    ['devreden ek ödeme', [columns.carried], sumOf('carriedExtrasMinor')],
    ['kümülatif matrah', [base?.column], null],
    ['prim günü', [columns.days ?? columns.missingDays], null],
  ];
  const read = parts.flatMap(([what, own, sum]) => {
    const names = own
      .filter((column) => cellText(titles[column ?? -1]))
      .map((column) => titleOf(told, column));
    return names.length
      ? `${what} ${names.join(' + ')}${sum === null ? '' : ` (${formatMoneyMinor(sum)})`}`
      : [];
  });
  return `Okunan sütunlar: ${read.join('; ')}.`;
}
