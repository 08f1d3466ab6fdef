// What a list of net wages lacks of their cost: what was withheld from them, or what their employer pays (GVK md. 40/1, 94/1).
import { decimalToMinor } from '../../../../money/minor.ts';
import { withJoinedHeadings } from '../../../../sheets/joined-headings.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { type ColumnQuestion, columnQuestion } from '../headings/column-questions.ts';
import { apprenticesIn } from './apprentices.ts';
import { dayWagesIn } from './day-wages.ts';
import { grossWageIn } from './gross-wage.ts';
import { costBesideNet, grossOfNet, mayHaveMore, netWageIn, transferredOf } from './net-wages.ts';
import { keptOpenIn } from './own-list.ts';
import { paidWageIn } from './paid-wages.ts';
import { payrollIn, sumsOf } from './payroll-list.ts';
import { grossOf, LEFT_OF_GROSS, PREMIUMS_OF_BOTH } from './premium-rates.ts';
import { withFootRead } from './shares-below.ts';
import { JOINED, withSumNamed } from './sum-rows.ts';
import { isLessSupport } from './support-taken-off.ts';
import type { DutiesByMonth } from './taxes-paid.ts';
import { EMPLOYERS, INCOME_TAX, OF_STAMP } from './words.ts';

/** Of a gross wage; an employer pays more, unless the state pays for him. */
const OWN_ALONE = 0.17;
const MOST_NAMED = 5;
const WHOLE_LIST =
  'Brüt ücreti ya da toplam maliyeti de olan listeyi seçin; yoksa eksik kalanı Kayıtlar sekmesinde gider olarak ekleyin.';

const DAYS_WORKED = '“{sütunlar}” kaç gün çalışıldığı sayıldı, ücretler onunla çarpıldı.';
const DAY_OF_MONTH = 'Ayın günüyse başlığını “Tarih” yapıp dosyayı yeniden seçin.';
const KEPT_BACK =
  '“{sütunlar}” ücret giderinden düşülmedi: avans, icra ya da borç için kesildiyse ücretin ödenmiş kısmıdır.';
const NOT_EARNED =
  'Çalışılmayan gün ya da ceza içinse gider değildir: başlığını “Devamsızlık” yapıp dosyayı yeniden seçin.';

/** Asks about wages whose cost neither the list has nor its figures prove; each month brings others. */
export function untoldOfWages(given: readonly Row[], duties: DutiesByMonth = {}): ColumnQuestion[] {
  // Each call asks one question at most, and days come first, as they change every wage. Comparing
  // with false lets a list without day wages go on.
  const ofDays = dayWagesIn(given);
  if (ofDays?.isProven === false)
    return [
      columnQuestion(
        DAYS_WORKED,
        [{ heading: cellText(given[ofDays.headerRow]?.[ofDays.count]) }],
        DAY_OF_MONTH,
      ),
    ];
  const { rows } = withSumNamed(withJoinedHeadings(withFootRead({ name: '', rows: given }), JOINED));
  const payroll = payrollIn(rows);
  if (!payroll?.people.length || grossWageIn(payroll)) return [];
  const { texts, headerRow, below, people, is } = payroll;
  // Column numbers come from the rows as read, whose headings may have been joined or renamed. The
  // user should see his own heading, so the given rows are asked first; an empty text falls
  // through to the next source.
  const named = (columns: readonly number[]) =>
    columns.map((one) => ({
      heading: cellText(given[headerRow]?.[one]) || cellText(rows[headerRow]?.[one]) || (texts[one] ?? ''),
    }));
  const kept = [
    ...named(paidWageIn(payroll)?.open ?? []),
    ...keptOpenIn(given).map((heading) => ({ heading })),
  ];
  if (kept.length) return [columnQuestion(KEPT_BACK, kept, NOT_EARNED)];
  const wage = netWageIn(payroll);
  // With no premiums beside the net wage there is nothing to measure the gap by, and a cost found
  // beside it leaves no gap.
  if (!wage?.premiums.length || costBesideNet(payroll, wage) || mayHaveMore(payroll, wage)) return [];
  const { column, taxes, premiums } = wage;
  // Net wage and taxes together are the gross wage less the worker's own premiums.
  const left = sumsOf(payroll, [column, ...taxes]);
  const paid = sumsOf(payroll, transferredOf(payroll, wage).parts);
  // Gives the premiums as a share of the gross wage, which is what is left divided by
  // LEFT_OF_GROSS[0]. If that were 0.85, 28.075,50 left would mean 33.030 gross, and premiums of
  // 4.954,50 a share of 0.15. The 1 only avoids dividing by zero; rows with nothing left are
  // dropped below.
  const partIn = (row: number) => ((paid[row] ?? 0) * LEFT_OF_GROSS[0]) / (left[row] || 1);
  // "SGK ve vergiler" has them, too.
  if (premiums.some((one) => is(one, /\b(?:verg|stopaj)/))) return [];
  const areTaxesNamed = [INCOME_TAX, OF_STAMP].every((name) => taxes.some((one) => is(one, name)));
  const proven = grossOfNet(payroll, wage);
  const apprentices = apprenticesIn(payroll);
  // Premiums may be paid for no more than the bank has paid of a wage.
  const isOfPart = (row: number) =>
    [...(below[row] ?? []).keys()].some((column) =>
      grossOf(decimalToMinor(numberIn(below[row] ?? [], column)), paid[row] || Number.NaN),
    );
  // Who gets less than all for whom premiums are paid, and has none himself, is an apprentice.
  const least = Math.min(...left.filter((_, row) => paid[row]));
  // With 28.075,50 as the least wage that has premiums, a row without any is dropped at 10.000 and
  // kept at 30.000. If no row has premiums, least is Infinity and each row with a zero is dropped.
  const isOwed = (row: number) => paid[row] !== 0 || (left[row] ?? 0) >= least;
  const open = [...below.keys()].filter((row) => {
    // Premiums as high as both shares together, with both taxes in columns of their own, leave
    // nothing of the cost untold.
    const isToldWhole =
      areTaxesNamed && partIn(row) >= PREMIUMS_OF_BOTH[0] && partIn(row) <= PREMIUMS_OF_BOTH[1];
    // A row stays open only if every one of these explanations fails, and one open row is enough
    // to ask. Apprentices are looked up by the row object itself, so a copied row would not be
    // found.
    return (
      left[row] &&
      isOwed(row) &&
      !proven[row] &&
      !isLessSupport(left[row] ?? 0, paid[row] ?? 0, duties) &&
      !isOfPart(row) &&
      !isToldWhole &&
      !apprentices.has(below[row] ?? [])
    );
  });
  if (!open.length) return [];
  // One row at or above the limit is enough to say that the employer's share isn't what is
  // missing.
  const isOwnAlone = open.every((row) => partIn(row) < OWN_ALONE);
  const areEmployers = premiums.every((one) => is(one, EMPLOYERS));
  const withheld = 'ücretten kesilen gelir ve damga vergisi';
  // If each premium column is the employer's, the worker's share is missing, too. Otherwise only
  // the taxes are, and their text then opens the sentence, so its first letter is made a capital.
  const ofWorker = areEmployers ? `İşçinin SGK payı ile ${withheld}` : withheld.replace('ü', 'Ü');
  const missing = isOwnAlone ? 'İşveren payı' : ofWorker;
  const names = open.slice(0, MOST_NAMED).map((row) =>
    people
      .map((one) => cellText(below[row]?.[one]))
      .join(' ')
      .trim(),
  );
  return [
    {
      ...columnQuestion(
        `Ücretler için yalnız şu sütunlar var: {sütunlar}. ${missing} bu listede yok (${names.join(', ')}${open.length > MOST_NAMED ? ', …' : ''}); eksik kalan da ücret gideridir.`,
        named([column, ...taxes, ...premiums]),
        WHOLE_LIST,
      ),
      isOfMonth: true,
    },
  ];
}
