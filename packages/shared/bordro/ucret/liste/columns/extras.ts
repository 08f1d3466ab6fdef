// What a staff list pays on top of the wage.
import { defined } from '../../../../money/defined.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { type Amount, minorIn, type StaffTable, sumOf } from './table.ts';
import { isWithheld } from './withheld.ts';

const HOURS_OF_MONTH = defined(
  225,
  '4857 md. 41, 63: haftada 45 saatlik çalışmada aylık ücret 225 saatin karşılığıdır.',
  '2003-06-10',
);
export const MOST_OVERTIME = 180_00;
/** With the month's own work. */
const MOST_WORKED = HOURS_OF_MONTH.value * 100 + MOST_OVERTIME;
/** Where the heading speaks of pay. */
const MOST_CALLED_PAY = 100_00;
const PAY = /\b(ucret|tutar|odeme)\b/;
/** Per cent. */
const OVERTIME_SURCHARGE = defined(50, '4857 md. 41: fazla çalışma yüzde elli zamlı ödenir.', '2003-06-10');
/** What a list may pay on top of the wage; of each kind one column counts. */
const EXTRA_KINDS = [
  ['ek odeme toplam', 'toplam ek odeme', 'ek toplam', 'toplam ek', 'ek odeme', 'ek kazanc'],
  ['diger kazanc'],
  ['ikramiye'],
  ['prim ikramiye', 'prim'],
];
/** Premiums for an insurance, and what isn't one month's bonus; whatever else a premium is paid for, it is one. */
const INSURED =
  'sgk|ssk|sgdp|gss|bes|isci|isveren|isv|calisan|personel|issizlik|sigorta\\w*|emekli\\w*|destek|saglik|hayat|kaza(?:si)?|hastali[kg]\\w*|analik|malul\\w*|yaslilik|ihtiyarlik|kvsk|uvsk|myo|olum|vade\\w*|police|toplam|genel(?= prim)|odenecek|odenen|kesilen|hesaplanan|tahakkuk|fark\\w*|kanun\\w*|\\d+';
/** A year's bonus, a net one or that of another time is none of the month's gross; its own month's has lost that name. */
const OTHER_BONUS = `yillik|net|gecen|devreden|kalan|odenmeyen|odenmis|20\\d\\d|oca|sub|mar|nis|haz|tem|agu|eyl|kas|${FOLDED_MONTH_NAMES.join('|')}`;
/**
 * "Bayram İkramiyesi", "Satış Primi", "Bayram Mesaisi": each a payment of its own, as is what a raise brings for the months
 * before. Pay for leave that was taken may be a part of the wage.
 */
const NAMED_BONUS = new RegExp(
  `^(?!prim\\b)(?!.*\\b(${OTHER_BONUS})\\b).+ ikramiye$|^(?!.*\\b(${INSURED}|${OTHER_BONUS})\\b).+ prim$|^(.+ )?(komisyon|bahsis)$|^(bayram|(resmi|genel|hafta) tatil\\w*|ubgt) mesai( ucret| tutar)*$|^ubgt( ucret| tutar)+$|^kullanilmayan (yillik )?izin( ucret| odeme| tutar)*$|^(geriye|devreden|birikmis)\\b.*\\b(ucret|maas|zam) fark(i|lari)$`,
);
/** "Ek Ders Ücreti": a teacher's lessons on top of the wage, or what one of them is paid. */
export const LESSONS = /^ek ders( ucret| tutar| odeme)*$/;
const COUNTS_LESSONS = /\bders( saat)?$/;
const HOLDS_OTHERS = /\btoplam\b|^(ek|diger) |^prim ikramiye$/;
const OVERTIME =
  /^(toplam )?(%?\d+%? )?(fazla (mesai|calisma|saat)|((f|ek|ilave) )?mesai)( toplam| tutar| ucret| odeme| saat| sure| %?\d+%?)*$/;
/** "Yol Yardımı", "Kasa Tazminatı", "Ücret Farkı": only the list's sums tell which of them are wages, and which stand in the gross. */
const ALLOWANCE =
  /^(?!.*\b(kidem|ihbar)\b.*\btaz).+ (yardim\w*|taz|tazminat\w*|zammi?|odenek|odenegi|parasi)$|^(sosyal yardim\w*|yan odeme)$|\b(ucret|maas|zam|ay|donem) fark(i|lari)$/;
const MOST_ALLOWANCES = 4;
/** Whether it comes to the wage, or is the rate of an hour, the list doesn't tell. */
export const MAY_BE_PAID =
  /^(?!(normal|brut|net|toplam|gunluk|saat|saatlik|gun|asgari|eski|yeni|devreden|zamli)\b)(?!.*\b(isveren|maliyet|sgk|sendika|issizlik|ayni|kidem|ihbar|izin|net|brut|fark\w*)\b).+ (ucret|odenek|odenegi|yardim\w*|zammi|parasi|pay)$|^(?!.*\b(fazla|normal|n)\b).+ mesai( saat| gun)?$|\bikramiye\b/;
/** Wages without doubt, but of a raise they may only tell, and of leave what the wage holds: a total that holds them shows it. */
export const WAGES_IN_TOTAL =
  /\b(ucret|maas|zam|ay|donem) fark(i|lari)$|^(yillik )?izin( ucret| odeme| tutar)+$/;

export interface Extra {
  column: number;
  /** For hours of overtime, what one of them is of a month's wage. */
  hourShare: number | null;
  /** The heading says that they are hours. */
  inHours: boolean;
  /** The columns that it adds up. */
  parts?: readonly number[];
}

/** Where they stand, also in parts. */
export const columnsOfExtras = (extras: readonly Extra[]): number[] =>
  extras.flatMap(({ column, parts = [] }) => [column, ...parts]);

/** Less than one hour's pay is no pay for overtime, but its hours: "10" or "7,5" beside 45.000. */
export function isHours({ hourShare, inHours }: Extra, amount: number, monthlyWage: number): boolean {
  return hourShare !== null && (inHours || amount * HOURS_OF_MONTH.value < monthlyWage);
}

export const payOfExtra = (extra: Extra, amount: number, monthlyWage: number): number =>
  isHours(extra, amount, monthlyWage)
    ? Math.round((amount / 100) * monthlyWage * (extra.hourShare ?? 0))
    : amount;

export const namesExtra = (heading: string): boolean =>
  EXTRA_KINDS.flat().includes(heading) ||
  NAMED_BONUS.test(heading) ||
  LESSONS.test(heading) ||
  OVERTIME.test(heading);

/** What a list pays on top of the wage to somebody who has none this month, as a bonus to a leaver. */
export function paidWithoutWage(
  { titles, headings }: { titles: readonly Cell[]; headings: readonly string[] },
  row: Row,
): string {
  const paid = headings.flatMap((heading, column) => {
    const minor = minorIn(row[column] ?? null);
    return namesExtra(heading) && minor > MOST_OVERTIME
      ? [`“${cellText(titles[column])}” ${formatMoneyMinor(minor)}`]
      : [];
  });
  return paid.length ? `; ${paid.join(', ')} hesaba katılmadı, ödendiyse vergisini ayrıca hesaplayın` : '';
}

/** No more than a month's days are a count, of days, hours or wages. */
export const mayBeCount = (minor: number): boolean => minor <= LONGEST_MONTH * 100;
const holdsMoney = (table: StaffTable, column: number): boolean =>
  table.some((place) => (mayBeCount(table.amounts(column)(place) || 0) ? 0 : 1));

const columnsNamed = (table: StaffTable, isNamed: (heading: string) => boolean): Extra[] =>
  table.headings.flatMap((heading, column): Extra[] =>
    isNamed(heading) && table.some(table.amounts(column))
      ? [{ column, hourShare: null, inHours: false }]
      : [],
  );

export const NO_AMOUNT =
  /\b(no|numarasi?|kod\w*|tc|tckn|kimlik|sicil|sira|tel|telefon|hesap|oran\w*|adet)\b|^(ay|yil|yas|kidem)$/;

export const readAllowances = (table: StaffTable): Extra[] =>
  columnsNamed(table, (heading) => ALLOWANCE.test(heading)).slice(0, MOST_ALLOWANCES);

/** Under any other name than those: only sums that come out to the kuruş with them show that they are wages. */
export const readOtherPayments = (table: StaffTable, mayBePaid: (heading: string) => boolean): Extra[] =>
  columnsNamed(
    table,
    (heading) =>
      mayBePaid(heading) && !ALLOWANCE.test(heading) && !namesExtra(heading) && !NO_AMOUNT.test(heading),
  )
    .filter(({ column }) => holdsMoney(table, column))
    .slice(0, MOST_ALLOWANCES);

export const readWagesInTotal = (table: StaffTable): Extra[] =>
  columnsNamed(table, (heading) => WAGES_IN_TOTAL.test(heading)).slice(0, MOST_ALLOWANCES);

/** "FM %100", or "FM 1,5" and "FM 2" for what an hour is paid of its wage. */
function surchargeOf(heading: string): number {
  const [, whole = '0', tenths = '0'] = /\D ([1-3])(?: (\d))?$/.exec(heading) ?? [];
  const times = Number(`${whole}.${tenths}`);
  if (times > 1) return (times - 1) * 100;
  return Number(/\d\d+/.exec(heading)?.[0] ?? OVERTIME_SURCHARGE.value);
}

const HOURS_OF_DAY = 24;
const MINUTES_OF_HOUR = 60;
const LONGEST_MONTH = 31;

const isWhole = (value: number): boolean => Math.abs(value - Math.round(value)) < 1e-4;

/** A workbook keeps "12:30" as 0,520833… of a day; as hours that would be no whole minutes. */
const isPartOfDay = (cell: Cell): boolean =>
  typeof cell === 'number' &&
  cell < LONGEST_MONTH &&
  isWhole(cell * HOURS_OF_DAY * MINUTES_OF_HOUR) &&
  !isWhole(cell * MINUTES_OF_HOUR);

/** "12:30" of overtime is twelve and a half hours. */
export function withDecimalHours(rows: readonly Row[], headings: readonly string[]): Row[] {
  const inDays = headings.map(
    (heading, at) => OVERTIME.test(heading) && rows.some((row) => isPartOfDay(row[at] ?? null)),
  );
  const hoursIn = (cell: Cell, at: number): number | null => {
    if (typeof cell === 'number') return inDays[at] && cell < LONGEST_MONTH ? cell * HOURS_OF_DAY : null;
    // "7,5 saat"
    const [, counted] = /^(\d{1,3}(?:[.,]\d+)?) ?(?:saat|sa\.?|s\.)$/i.exec(cellText(cell)) ?? [];
    if (counted) return Number(counted.replace(',', '.'));
    const [, hours, minutes] = /^(\d{1,3}):([0-5]\d)(?::00)?$/.exec(cellText(cell)) ?? [];
    return hours && minutes ? Number(hours) + Number(minutes) / MINUTES_OF_HOUR : null;
  };
  return rows.map((row) =>
    row.map((cell, at) => {
      const hours = OVERTIME.test(headings[at] ?? '') ? hoursIn(cell, at) : null;
      return hours === null ? cell : Math.round(hours * 100) / 100;
    }),
  );
}

/** The columns that count, and what they pay. `wages` are months' wages, `gross` the columns that may hold them. */
export function readExtras(table: StaffTable, wages: readonly number[], gross: readonly Amount[]) {
  const { headings, staff } = table;
  const payOf = (extra: Extra): Amount => {
    const amount = table.amounts(extra.column);
    return (place) => payOfExtra(extra, amount(place), wages[place] ?? 0);
  };
  const paid = (extras: readonly Extra[]) => sumOf(extras.map(payOf));
  /** A column that holds the others' sum stands for them. */
  function withoutParts(extras: readonly Extra[]): Extra[] {
    const all = paid(extras);
    // Two bonuses of their own may be the same for everybody.
    const names = extras.map(({ column }) => headings[column] ?? '');
    const areOvertime = names.every((name) => OVERTIME.test(name));
    const mayHold = (_: Extra, at: number) =>
      HOLDS_OTHERS.test(names[at] ?? '') || (areOvertime && !/\d/.test(names[at] ?? ''));
    const total = extras.filter(mayHold).find((extra) => {
      const own = payOf(extra);
      const tells = (place: number) => own(place) > 0;
      return extras.length > 1 && table.agree(sumOf([own, own]), all, tells);
    });
    return total ? [total] : [...extras];
  }
  const areHours = (extra: Extra) => {
    const amount = table.amounts(extra.column);
    return staff.every((_, place) => !amount(place) || isHours(extra, amount(place), wages[place] ?? 0));
  };
  const mostIn = (column: number) => Math.max(...staff.map((_, place) => table.amounts(column)(place) || 0));
  /** Nobody works so many hours: whoever has little there was paid for a part of one. */
  function isPay(extra: Extra): boolean {
    const amount = table.amounts(extra.column);
    // The month's own work is everybody's.
    const mayBeOwnWork = areHours(extra) && staff.every((_, place) => amount(place) > 0);
    const ofHours = mayBeOwnWork ? MOST_WORKED : MOST_OVERTIME;
    const most = PAY.test(headings[extra.column] ?? '') ? MOST_CALLED_PAY : ofHours;
    return !extra.inHours && mostIn(extra.column) > most;
  }

  const overtime = headings.flatMap((heading, column): Extra[] => {
    if (!OVERTIME.test(heading) || !table.some(table.amounts(column))) return [];
    const surcharge = surchargeOf(heading) / 100;
    const hourShare = (1 + surcharge) / HOURS_OF_MONTH.value;
    const extra = { column, hourShare, inHours: /\b(saat|sure)\b/.test(heading) };
    // So many hours are those of the month's own work.
    return areHours(extra) && mostIn(column) > MOST_OVERTIME && !isPay(extra) ? [] : [extra];
  });
  // Hours may stand beside their pay.
  const hours = overtime.filter((extra) => areHours(extra) && !isPay(extra));
  /** Beside them may stand what one of them is paid. */
  const isRate = ({ column, hourShare }: Extra) =>
    hours.length > 0 &&
    staff.every((_, place) => {
      const amount = table.amounts(column)(place);
      return !amount || Math.abs(amount - (wages[place] ?? 0) * (hourShare ?? 0)) <= 100;
    });
  const payColumns = overtime
    .filter((extra) => !hours.includes(extra) && !isRate(extra))
    .map((extra) => (isPay(extra) ? { ...extra, hourShare: null } : extra));
  const found = withoutParts(payColumns.length ? payColumns : hours);
  const areWithheld = (column: number) =>
    isWithheld(
      table,
      column,
      gross.flatMap((base) => [base, sumOf([base, paid(found)])]),
    );
  for (const names of EXTRA_KINDS) {
    const name = names.find((one) => headings.includes(one));
    if (!name || (name === 'ikramiye' && headings.includes('prim ikramiye'))) continue;
    for (const [column, heading] of headings.entries()) {
      if (heading !== name || !holdsMoney(table, column)) continue;
      if (name === 'prim' && areWithheld(column)) continue;
      found.push({ column, hourShare: null, inHours: false });
    }
  }
  for (const [column, heading] of headings.entries())
    if (
      NAMED_BONUS.test(heading) &&
      holdsMoney(table, column) &&
      !(/ prim$/.test(heading) && areWithheld(column))
    )
      found.push({ column, hourShare: null, inHours: false });
  const lessonCounts = headings.flatMap((heading, column) =>
    COUNTS_LESSONS.test(heading) && mostIn(column) <= MOST_OVERTIME ? [table.amounts(column)] : [],
  );
  /** For so many lessons it would be less than half of what the wage pays for an hour. */
  const isOfOneLesson = (amount: Amount) =>
    lessonCounts.some((count) =>
      staff.some(
        (_, place) =>
          amount(place) > 0 &&
          amount(place) * 2 * HOURS_OF_MONTH.value < (count(place) / 100) * (wages[place] ?? 0),
      ),
    );
  for (const [column, heading] of headings.entries())
    if (LESSONS.test(heading) && mostIn(column) > MOST_OVERTIME && !isOfOneLesson(table.amounts(column)))
      found.push({ column, hourShare: null, inHours: false });
  /** "Toplam Ek Ödeme" holds those of the columns before it that add up to it, whatever they are. */
  const heldIn = ({ column }: Extra): number[] => {
    const before = Array.from({ length: column }, (_, at) => column - 1 - at);
    const count = before.findIndex(
      (_, at) =>
        at > 0 &&
        table.agree(
          sumOf(before.slice(0, at + 1).map((one) => table.amounts(one))),
          table.amounts(column),
          (place) => table.amounts(column)(place) > 0,
        ),
    );
    return /\btoplam\b/.test(headings[column] ?? '') ? before.slice(0, count + 1) : [];
  };
  const whole = found.map((extra) => ({ ...extra, parts: heldIn(extra) }));
  const held = whole.flatMap(({ parts }) => parts);
  return { extras: withoutParts(whole.filter(({ column }) => !held.includes(column))), paid };
}
