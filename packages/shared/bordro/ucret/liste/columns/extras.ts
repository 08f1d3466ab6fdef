// What a staff list pays on top of the wage.
import { defined } from '../../../../money/defined.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { minorIn } from './table.ts';

export const HOURS_OF_MONTH = defined(
  225,
  '4857 md. 41, 63: haftada 45 saatlik çalışmada aylık ücret 225 saatin karşılığıdır.',
  '2003-06-10',
);
export const MOST_OVERTIME = 180_00;
/** What a list may pay on top of the wage; of each kind one column counts. */
export const EXTRA_KINDS = [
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
export const NAMED_BONUS = new RegExp(
  `^(?!prim\\b)(?!.*\\b(${OTHER_BONUS})\\b).+ ikramiye$|^(?!.*\\b(${INSURED}|${OTHER_BONUS})\\b).+ prim$|^(.+ )?(komisyon|bahsis)$|^(bayram|(resmi|genel|hafta) tatil\\w*|ubgt) mesai( ucret| tutar)*$|^ubgt( ucret| tutar)+$|^kullanilmayan (yillik )?izin( ucret| odeme| tutar)*$|^(geriye|devreden|birikmis)\\b.*\\b(ucret|maas|zam) fark(i|lari)$`,
);
/** "Ek Ders Ücreti": a teacher's lessons on top of the wage, or what one of them is paid. */
export const LESSONS = /^ek ders( ucret| tutar| odeme)*$/;
export const OVERTIME =
  /^(toplam )?(%?\d+%? )?(fazla (mesai|calisma|saat)|((f|ek|ilave) )?mesai)( toplam| tutar| ucret| odeme| saat| sure| %?\d+%?)*$/;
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

/** A column of money. */
export const extraIn = (column: number): Extra => ({ column, hourShare: null, inHours: false });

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

const LONGEST_MONTH = 31;
/** No more than a month's days are a count, of days, hours or wages. */
export const mayBeCount = (minor: number): boolean => minor <= LONGEST_MONTH * 100;

export const NO_AMOUNT =
  /\b(no|numarasi?|kod\w*|tc|tckn|kimlik|sicil|sira|tel|telefon|hesap|oran\w*|adet)\b|^(ay|yil|yas|kidem)$/;
