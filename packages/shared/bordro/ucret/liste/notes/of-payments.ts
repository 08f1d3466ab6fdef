// What is said of money beside the wage that was added, or may have to be.
import { listeMetni } from '../../../../rapor/degerlendirme/items.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { saysNo } from '../columns/cells.ts';
import {
  isHours,
  LESSONS,
  MAY_BE_PAID,
  MOST_OVERTIME,
  mayBeCount,
  namesExtra,
  WAGES_IN_TOTAL,
} from '../columns/extras.ts';
import { namesIndemnity } from '../columns/headings.ts';
import { minorIn } from '../columns/table.ts';
import { namesDeduction } from '../columns/withheld.ts';
import { AGREED, isGrossHeading, kindOfGross } from '../earnings/gross-headings.ts';
import { FULL_MONTH, partOf } from '../earnings/part-of-month.ts';
import { mayBeOnTop } from '../earnings/payment-headings.ts';
import type { Taken } from '../reading/people.ts';
import { few, type Note, type Told, titleOf, wageIn } from './told.ts';

/** "Prim (net)" */
const NET_BONUS = /^(?=.*\bnet\b)(?=.*\b(prim|ikramiye|mesai|komisyon|bahsis|ek odeme)\b)/;
/** What makes somebody's tax base another one than his gross pay and premiums do, or may have been paid, too. */
const OUTSIDE_PAYROLL = [
  [/^(harcirah|yolluk|masraf\w*)\b/, 'ücret sayılmadı', 'vergiye giren kısmını ek ödemelere yazın'],
  [
    /^huzur hak(ki)?( ucret| odeme| tutar)?$/,
    'prime girmez, hesaba katılmadı',
    'vergisini ayrıca hesaplayın (GVK md. 61)',
  ],
  [
    /^sendika( (uye )?(aidat\w*|pay))?$/,
    'gelir vergisi matrahından düşülmedi',
    'gerçek vergi daha düşüktür (GVK md. 63/4)',
  ],
  [
    /^ayni yardim\w*$/,
    'vergiye girer, prime girmez; hesap bunu ayırmadı',
    'vergisini ve primini denetleyin (5510 md. 80/1-b)',
  ],
  [WAGES_IN_TOTAL, 'ücrete eklenmedi', 'bu ay ayrıca ödendiyse ek ödemelere yazın'],
  [NET_BONUS, 'net olduğu için ücrete eklenmedi', 'bu ay ödendiyse brütünü ek ödemelere yazın'],
  // Of money for meals, for instance, a part of each day's is free (GVK md. 23/8; 5510 md. 80/1-b).
  [
    MAY_BE_PAID,
    'ücrete eklenmedi',
    'bu ay ayrıca ödendiyse vergiye ve prime giren kısmını ek ödemelere yazın',
  ],
] as const;

const ROUND_PAYMENT = 50_00;
/** What may be taken off a wage for time without work: an amount, or hours. */
const ABSENCE =
  /^(?!.*\b(neden\w*|kod\w*|sebe\w*|oran\w*|odeme\w*)\b).*\b(eksik|noksan|devamsiz\w*|gec (kal|gel)\w*|gelme\w*|calisma(digi|yan)|ucretsiz|rapor\w* kesinti\w*)\b/;
const PART_OF_DAY = 0.01;
const HOLIDAY = /^(ubgt|bayram|((resmi|genel|hafta) )?tatil\w*)( calisma)?$/;

export const indemnities: Note = ({ taken, headings }) => {
  const paid = taken.filter(({ row }) =>
    headings.some((heading, column) => namesIndemnity(heading) && minorIn(row[column]) > 0),
  );
  if (paid.length)
    return `Kıdem ve ihbar tazminatı ücret sayılmadı (${few(paid)}); Kıdem ve İhbar ekranında hesaplayın.`;
};

const isAbsence = ({ titles, columns }: Told, column: number): boolean =>
  ABSENCE.test(normalizeImportText(titles[column])) && !Object.values(columns).includes(column);

/** What was missed, but isn't taken off the wage. */
export const missedPay: Note = (told) => {
  const { headings, earnings, taken } = told;
  if (earnings.proof === 'tax') return null;
  /** With a minus or without. */
  const missedBy = ({ row }: Taken, column: number) => Math.abs(minorIn(row[column]) || 0);
  /** What he is paid is by so much less than another wage of his. */
  const isTakenOff = (one: Taken, column: number) =>
    headings.some(
      (other, at) =>
        isGrossHeading(other) && minorIn(one.row[at]) - wageIn(told, one.row) >= missedBy(one, column),
    );
  const absences = [...headings.keys()].filter((column) => isAbsence(told, column));
  return absences.map((column) => {
    const people = taken.filter(
      (one) => missedBy(one, column) > 0 && partOf(one.days) === 1 && !isTakenOff(one, column),
    );
    return (
      people.length > 0 &&
      `${titleOf(told, column)} ücretten düşülmedi (${few(people)}); ${titleOf(told, earnings.column)} kesintiden önceki tutarsa azaltın.`
    );
  });
};

/** "Kira Yardımı (Brüt)" is paid like one that doesn't say so, unless it is another name of the wage. */
function paymentNamed(told: Told, column: number): string {
  const { headings, earnings, taken } = told;
  const heading = headings[column] ?? '';
  const isLess = taken.every(({ row }) => minorIn(row[column]) < wageIn(told, row));
  if (isGrossHeading(heading) || !isLess) return heading;
  // What a month's wage holds for a holiday everybody has; of days or hours there are fewer.
  const isOnTop =
    HOLIDAY.test(heading) &&
    taken.some(({ row }) => minorIn(row[column]) > MOST_OVERTIME) &&
    ((earnings.kind === 'earned' && taken.every(({ row }) => isBesideRest(told, row))) ||
      taken.some(({ row, days }) => partOf(days) === 1 && !minorIn(row[column])));
  if (isOnTop) return `${heading} ucret`;
  return heading
    .replace(/\b(nobet|etut|vardiya|icap) tutar$/, '$1 ucret')
    .replace(/^brut | (?:brut|tutar)$/, '');
}

/** With the pay for days of work that of rest makes a month's, of which it is that of whole days. */
function isBesideRest(told: Told, row: Row): boolean {
  const rest = told.headings.reduce(
    (sum, one, at) => sum + (HOLIDAY.test(one) ? minorIn(row[at]) || 0 : 0),
    0,
  );
  const days = (rest * FULL_MONTH) / (rest + wageIn(told, row));
  return Math.abs(days - Math.round(days)) < PART_OF_DAY;
}

/** "Ekstra 3.000" beside a wage: round, and less than it. */
function mayBeUnread(told: Told, column: number, name: string): boolean {
  const { taken, reading, columns } = told;
  return (
    mayBeOnTop(name) &&
    ![...reading.people.columns(), ...Object.values(columns)].includes(column) &&
    !OUTSIDE_PAYROLL.some(([isNamed]) => isNamed.test(name)) &&
    taken.some(({ row }) => !mayBeCount(minorIn(row[column]))) &&
    // Otherwise it is another name of the wage.
    taken.some(({ row }) => minorIn(row[column]) !== wageIn(told, row)) &&
    taken.every(({ row }) => {
      const amount = minorIn(row[column]);
      return amount % ROUND_PAYMENT === 0 && amount <= wageIn(told, row);
    })
  );
}

/** What may have to be added, or makes another tax than the wage does. */
export const paymentsLeftOut: Note = (told) => {
  const { headings, earnings, taken } = told;
  const columns = [...headings.keys()].filter((column) => column !== earnings.column);
  const payments = columns.map((column) => {
    const name = paymentNamed(told, column);
    return { column, name, isUnread: mayBeUnread(told, column, name) };
  });
  const parts = payments.filter(({ name, isUnread }) => isUnread || MAY_BE_PAID.test(name));
  // "Temel Ücret, Kıdem Zammı, Brüt Ücret": together they are the gross. A bonus behind it may be as much as a month's wage.
  const areParts =
    parts.some(({ column }) => column < earnings.column) &&
    taken.every(({ row }) => {
      const sum = parts.reduce((all, { column }) => all + (minorIn(row[column]) || 0), 0);
      return Math.abs(sum - wageIn(told, row)) <= 1;
    });
  return OUTSIDE_PAYROLL.flatMap(([isNamed, what, advice]) =>
    payments.map(({ column, name, isUnread }) => {
      const isMeant = isNamed.test(name) || (isNamed === MAY_BE_PAID && isUnread);
      const mayBeHeld = isNamed === MAY_BE_PAID || isNamed === NET_BONUS;
      if (!isMeant || isNoPayment(told, column)) return null;
      if (mayBeHeld && (areParts || isHeld(told, column))) return null;
      const people = taken.filter((one) => isMissing(told, one, column));
      return people.length > 0 && `${titleOf(told, column)} ${what} (${few(people)}); ${advice}.`;
    }),
  );
};

function isNoPayment(told: Told, column: number): boolean {
  const { headings, titles, earnings } = told;
  const heading = headings[column] ?? '';
  const pays = (isNamed: RegExp) =>
    earnings.extras.some((extra) => !extra.inHours && isNamed.test(headings[extra.column] ?? ''));
  return (
    namesDeduction(heading) ||
    AGREED.test(heading) ||
    isAbsence(told, column) ||
    /\bkesinti/.test(normalizeImportText(titles[column])) ||
    // Hours of overtime stand beside their pay.
    (/\bmesai\b.*\bsaat$/.test(heading) && pays(/\b(mesai|fazla)\b/)) ||
    // So does what one lesson is paid.
    (/^ek ders\b/.test(heading) && pays(LESSONS))
  );
}

/** What the list's taxes bear out misses nothing, and a total holds it. */
function isHeld({ headings, earnings, taken }: Told, column: number): boolean {
  const heading = headings[column] ?? '';
  return (
    earnings.proof === 'tax' ||
    earnings.kind === 'total' ||
    WAGES_IN_TOTAL.test(heading) ||
    (namesExtra(heading) &&
      !LESSONS.test(heading) &&
      taken.some(({ row }) => !mayBeCount(minorIn(row[column]))))
  );
}

/** Somebody has an amount there, which wasn't read and by which he isn't paid more than another wage of his. */
function isMissing(told: Told, { row, grossMinor }: Taken, column: number): boolean {
  const { earnings, headings } = told;
  const amount = minorIn(row[column]);
  const isWithin =
    (earnings.holdsExtras && amount === grossMinor) ||
    headings.some(
      (other, at) =>
        isGrossHeading(other) && minorIn(row[at]) > 0 && wageIn(told, row) - minorIn(row[at]) >= amount,
    );
  return amount > 0 && !isWithin && !earnings.extras.some((extra) => extra.column === column);
}

/** "1 maaş" or "%10" below a bonus. */
export const bonusesInWords: Note = (told) => {
  const { headings, earnings, taken } = told;
  const inWords = headings.flatMap((heading, column) =>
    namesExtra(heading) && !earnings.extras.some((extra) => extra.column === column)
      ? taken.flatMap(({ row, name }) => {
          const cell = row[column] ?? null;
          const isWord = Number.isNaN(minorIn(cell)) && !saysNo(cell);
          return isWord ? [`${name}: ${cellText(told.titles[column])} ${cellText(cell)}`] : [];
        })
      : [],
  );
  if (inWords.length)
    return `Tutar yazılmadığı için eklenmedi (${few(inWords)}); tutarını ek ödemelere yazın.`;
};

/** Only a plain "Toplam" holds them, in which may stand what is no wage. */
export const paymentsOfTotal: Note = (told) => {
  const { headings, earnings } = told;
  if (earnings.proof !== 'days' || headings.some((heading) => kindOfGross(heading) === 'total')) return null;
  const unnamed = earnings.extras.filter(
    ({ column }) => !namesExtra(headings[column] ?? '') && !MAY_BE_PAID.test(headings[column] ?? ''),
  );
  if (unnamed.length)
    return `${unnamed.map(({ column }) => titleOf(told, column)).join(', ')} listenin toplamında olduğu için ücrete eklendi; vergiye ve prime girmiyorsa ek ödemeden düşün.`;
};

export const hoursOfOvertime: Note = (told) => {
  const { earnings, taken } = told;
  const inHours = earnings.extras.filter((extra) =>
    taken.some(({ row }) => {
      const amount = minorIn(row[extra.column]);
      return amount > 0 && !extra.inHours && isHours(extra, amount, earnings.monthlyWage(row, null));
    }),
  );
  if (inHours.length)
    return `${inHours.map(({ column }) => titleOf(told, column)).join(', ')} saat sayıldı ve fazla çalışma ücretine çevrildi.`;
};

/** Whether a bonus stands in the wage, or beside it. */
export const openBonuses: Note = (told) => {
  const { open, base, earnings, list } = told;
  if (!open.length || base?.isMonthEnd) return null;
  const bonuses = earnings.extras
    .filter(({ column }) => list.below.some((row) => minorIn(row[column]) > 0))
    .map(({ column }) => titleOf(told, column));
  const gross = titleOf(told, earnings.column);
  const how = earnings.holdsExtras
    ? `${gross} tutarının içinde sayıldı; ayrıca ödendiyse brüte ekleyin`
    : `${gross} tutarına eklendi; onun içindeyse brütten düşün`;
  return `${listeMetni(bonuses, bonuses.length)} ${how} (${few(open)}).`;
};
