// What is said of tax bases, incentives and disabilities where the list leaves them open.
import { POINTS_KEY } from '../../../tesvik/incentives.ts';
import { lawOf, leavesDegreeOpen, saysDisabled } from '../columns/cells.ts';
import type { Layout } from '../columns/layout.ts';
import { cellIn, minorIn } from '../columns/table.ts';
import { lessThisMonth, monthOfBase } from '../columns/tax-base.ts';
import { namesDisabilityDiscount } from '../columns/withheld.ts';
import type { Taken } from '../reading/people.ts';
import { nameColumns } from '../sheet/workplaces.ts';
import { few, type Note, titleOf } from './told.ts';

/**
 * Number(law) drops codes that are zero or no number, and the set names each law once however many
 * people have it. Without any left it returns undefined, which notesOf drops.
 */
export const otherLaws: Note = ({ taken, columns }) => {
  const laws = taken.flatMap(({ row }) => lawOf(cellIn(row, columns.law)) ?? []);
  const others = new Set(laws.filter((law) => Number(law) && law !== POINTS_KEY));
  if (others.size)
    return `Kanun numarası ${few([...others].sort())} olanların teşviki hesaba katılmadı; tutarı SGK Teşvik Uygunluğu ekranındadır.`;
};

export const openBases: Note = (told) => {
  const { base, month, taken, headings, openBase } = told;
  if (!base) return null;
  const title = titleOf(told, base.column);
  const through = monthOfBase(headings[base.column] ?? '');
  // In a period ending in -06, a heading that reaches month 4 gives 6 - 1 - 4 = 1 missing month.
  // Month 5 gives 0 and month 6 gives -1, neither of which is told. A heading without a month
  // counts as 0, too.
  const missing = through ? Number(month.period.slice(5)) - 1 - through : 0;
  // One person with something left after this month's share is enough; an amount that can't be
  // read counts as 0.
  const isCarried = taken.some(
    ({ row }) => lessThisMonth(minorIn(row[base.column]) || 0, row, base.less) > 0,
  );
  // In January the base isn't counted, so the two notes on how it was understood are held back
  // below.
  const isFirst = month.period.endsWith('-01');
  // Conditions that fail leave false in the list, and a gap in months may be told together with a
  // note on what was assumed.
  return [
    missing > 0 && `${title} geçen aya kadar gelmiyor; eksik ${missing} ayın matrahını ekleyin.`,
    isFirst && isCarried && `${title} sayılmadı: gelir vergisi matrahı her yıl ocak ayında sıfırdan başlar.`,
    !isFirst &&
      base.assumed === 'before' &&
      `${title} önceki ayların matrahı sayıldı; bu ayınkini de içeriyorsa düşün.`,
    !isFirst &&
      (base.assumed === 'through' || openBase.length > 0) &&
      `${title} bu ayın matrahını da içeriyor sayıldı ve o düşüldü; yalnız önceki ayların matrahıysa geri ekleyin${openBase.length ? ` (${few(openBase)})` : ''}.`,
  ];
};

/** Who is disabled in a degree that the list doesn't tell. */
export const withOpenDegree = (taken: readonly Taken[], { headings, columns }: Layout): string[] =>
  taken
    .filter(
      ({ row, disabilityDegree }) =>
        !disabilityDegree &&
        (headings.some((heading, column) => namesDisabilityDiscount(heading) && minorIn(row[column]) > 0) ||
          leavesDegreeOpen(cellIn(row, columns.disability)) ||
          row.some((cell, column) => !nameColumns(columns).includes(column) && saysDisabled(cell))),
    )
    .map(({ name }) => name);

export const openDegrees: Note = ({ taken, list, month }) => {
  // A degree known from an earlier payment settles the question. Somebody with no such payment, or
  // with one that has no degree, stays open.
  const open = withOpenDegree(taken, list.layout).filter(
    (name) => !month.paidBefore(name)?.row.disabilityDegree,
  );
  if (open.length) return `Engellilik derecesi listede yok; ${few(open)} için derecesini seçin.`;
};
