// The built-in calendar and the tax authority's list each hold the same deadlines, in their own words.
import { daysBetween } from '../dates/iso-date.ts';
import { addMonths } from '../dates/months.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../text/dates.ts';
import { normalizeForSearch } from '../text/folding.ts';
import { knownTexts } from '../text/known-texts.ts';
import { isBuiltInVersion } from './seeds/version.ts';

/** Rows that tell when a change of the law takes effect. On that day nothing is declared or paid. */
export const YURURLUK_TURU = 'Mevzuat değişikliği';
export const isTaxDeadline = ({ taxType }: { taxType: string }): boolean => taxType !== YURURLUK_TURU;

/** What names no tax, or several, and is one all the same. */
const CALLED: ReadonlyMap<string, string> = new Map([
  ['gelir', 'gelirvergisi'],
  // Withheld tax, under both taxes of which it is a part.
  ['gelirvergisikurumlarvergisi', 'muhtasar'],
]);

/** A tax's return and its payment are named with it. */
const ITS_RETURN = /(?:beyan(?:name)?|bildirge|odeme)(?:si|leri|i)?$/;

const keys = new Map<string, string>();

/** Two tax types are the same obligation exactly when their keys are equal, however the authority, the calendar and users write them. */
export function ofisTaxKey(taxType: string): string {
  const known = keys.get(taxType);
  if (known !== undefined) return known;
  const [named, ...others] = taxesNamedIn(taxType);
  const spelled = normalizeForSearch(taxType)
    .replace(/[^\p{L}\p{N}]/gu, '')
    .replace(ITS_RETURN, '')
    .replace(/^yillik/, '');
  const called = CALLED.get(spelled) ?? (spelled.startsWith('muhtasar') ? 'muhtasar' : spelled);
  const key = named && !others.length ? named : called;
  keys.set(taxType, key);
  return key;
}

/** "3 aylık muhtasar" is filed with the quarter's last month, "aylık KDV" each month; the tax alone doesn't tell. */
export function isFiledByQuarter(taxType: string): boolean | null {
  const text = normalizeForSearch(taxType);
  if (/\b(?:3|uc)\W?(?:er)? ?ay|ceyrek/.test(text)) return true;
  return /\b(?:aylik|her ay)\b/.test(text) ? false : null;
}

export interface TaxDeadline {
  id: string;
  source: string;
  dueDate: string;
  taxType: string;
  title: string;
  periodLabel: string;
  note: string | null;
  packageVersion?: string | null;
  /** When the authority's list that holds it was read. */
  fetchedAt?: string | null;
}

const WITHHELD_OF: Readonly<Record<string, string>> = {
  kdv: 'kdv2',
  gelirvergisi: 'muhtasar',
  kurumlarvergisi: 'muhtasar',
};

/** Which tax a deadline asks for, as `ofisTaxKey` has it: the authority lists these returns under the taxes that they declare. */
export function returnKey({ taxType, title, note }: Pick<TaxDeadline, 'taxType' | 'title' | 'note'>): string {
  const text = normalizeForSearch(`${title} ${note ?? ''}`);
  if (text.includes('muhtasar')) return 'muhtasar';
  if (text.includes('gecici vergi')) return 'gecicivergi';
  const key = ofisTaxKey(taxType);
  return (text.includes('tevkifat') && WITHHELD_OF[key]) || key;
}

/** What stands before the state's "sigorta primi"; insurers take premiums as well: "Anadolu Sigorta prim tahsilatı". */
const OWN_PREMIUM = `(?:^|\\d\\P{L}*|\\b(?:sosyal|issizlik|vadeli|isci|isveren|personel|calisan|bagli|donem|ayi|${FOLDED_MONTH_NAMES.join('|')})\\p{L}* )`;

/** By these words a payment's title names its tax; the first that fits decides where one name lies within another. */
const TAX_WORDS: readonly (readonly [name: string, words: RegExp])[] = [
  // "Personel gelir vergisi" is what was withheld from the staff.
  [
    'muhtasar',
    /muhtas[ae]r|muhsgk|\bmphb\b|\bmuh\. ?ve|stopaj|\b(?:personel|isci|calisan|maas|ucret)\p{L}* (?:gelir )?vergi|(?<!deger )\bvergi\p{L}* (?:kesinti|tevkif)|\b(?:kesilen|tevkif edilen) (?:gelir |kurumlar )?vergi/u,
  ],
  [
    'kdv2',
    /^(?=.*(?:\bkdv|katma deger))(?:.*\b2 ?\.? ?(?:no|numara)|.*\bkdv ?-?2\b(?!\/\d|\.? ?(?:taksi|kisim|kismi|parca)|\. ?odeme)|.*tevkif|.*\bsorumlu|.*\b9015\b)/m,
  ],
  ['kdv', /\bkdv|katma deger/],
  // Offices leave the second word out: "Geçici 4. dönem", "IV. Geçici"; others shorten it: "Geçici KV", "Geç. K.V.".
  [
    'gecicivergi',
    /\b(?:gecici|gec\.)\P{L}?(?:[gk]\P{L}?)?v(?:\b|er)|\bgecici (?:kurum|kur\. ?v|gelir vergi)|\bgecici(?= ?(?:$|[(q]?\d|odeme|donem))/u,
  ],
  ['kurumlarvergisi', /\bkurumlar\b|\bkurum vergi|\bkv\b/],
  [
    'gelirvergisi',
    /gelir(?:i|leri)? vergisi|\bgv\b|kira gelir\p{L}* beyan|\bgmsi\b|gayrimenkul sermaye irad/u,
  ],
  ['damgavergisi', /\bdamga/],
  [
    'sgkprimi',
    // Banks also write the law's number (5510) and its article for workers (4/a).
    new RegExp(
      `\\b(?:sgk|ssk|bag(?:-?kur| kur\\b))|sosyal guvenlik|${OWN_PREMIUM}sigorta prim|\\b5510\\b.*\\bprim|\\bprim.*\\b5510\\b|\\b4[/-]?a prim|\\bisveren prim`,
      'u',
    ),
  ],
  ['mtv', /\bmtv\b|motorlu tasit|\b(?:tasit|arac) vergi/],
  ['emlakvergisi', /\bemlak/],
  ['otv', /\botv\b|ozel tuketim/],
  ['bsmv', /\bbsmv\b|banka ve sigorta/],
  ['konaklamavergisi', /konaklama vergi/],
  ['kkdf', /\bkkdf\b|kaynak kullanim/],
  ['verasetvergisi', /\bveraset/],
  ['iletisimvergisi', /(?:iletisim|haberlesme) vergi/],
  ['dijitalhizmetvergisi', /dijital hizmet/],
  ['degerlikonutvergisi', /degerli konut/],
  ['sansoyunlarivergisi', /sans oyun/],
  ['turizmpayi', /turizm pay/],
  ['gerikazanimpayi', /\bgekap\b|geri kazanim/],
  // Those of the municipality.
  ['cevretemizlikvergisi', /cevre temizlik|\bcop vergi|\bctv\b/],
  ['ilanreklamvergisi', /\b(?:ilan|reklam|tabela) vergi|ilan ve reklam/],
  ['eglencevergisi', /eglence vergi/],
];
/** Words that also stand in the names of other taxes. */
const WITHIN: Readonly<Record<string, readonly string[]>> = {
  muhtasar: ['gelirvergisi', 'kurumlarvergisi'],
  kdv2: ['kdv'],
  gecicivergi: ['gelirvergisi', 'kurumlarvergisi'],
};

const TAX_OF_MONTH = '(?:kdv ?[12]?|muh|muhtasar|muhsgk|stopaj)';
const SHORT_NAME = `(?:${FOLDED_MONTH_NAMES.map((name) => name.slice(0, 3)).join('|')})`;
const SHORT_MONTH = new RegExp(
  `(?<=\\b${TAX_OF_MONTH}\\.? )${SHORT_NAME}(?=\\.?$)|^${SHORT_NAME}(?=\\.? ${TAX_OF_MONTH}\\.?$)`,
);
const NAME_OF_MONTH = `(?:${FOLDED_MONTH_NAMES.join('|')})`;
const SHORT_RETURN = new RegExp(
  `\\bmuh\\b\\.?(?= (?:ve prim|\\(?${NAME_OF_MONTH}\\b))|(?<=\\b${NAME_OF_MONTH}\\.? )muh(?=\\.?$)`,
);

/** "KDV Kasım" of "Kdv Kas", "Muhtasar Kasım" of "Muh Kas" */
export const withWholeMonth = (folded: string): string =>
  folded
    .replace(SHORT_MONTH, (short) => FOLDED_MONTH_NAMES.find((name) => name.startsWith(short)) ?? short)
    .replace(SHORT_RETURN, 'muhtasar');

/** "Muh Kasım" is the month's withheld tax or the accountant's fee ("muhasebe"): only its sum tells. */
export const mayNameFee = (text: string): boolean =>
  /^(?!.*\b(?:muhtasar|muhsgk|stopaj|vergi|kdv|s[gs]k|prim)).*\bmuh\b/.test(normalizeForSearch(text));

/** "KDV" of "K.D.V.", "MUHSGK" of "MUH-SGK" */
export const abbreviated = (folded: string): string =>
  withWholeMonth(folded.replace(/\b(\p{L})\.(?=\p{L}\b)/gu, '$1').replace(/\bmuh ?[-./]? ?sgk/g, 'muhsgk'));

/** Large companies have tax offices of their own: "Anadolu Kurumlar V.D.", where a bank cuts the name off "VERGİ MARMARA KURUMLAR". */
const OFFICE_OF_COMPANIES =
  /\bkurumlar(?= v(?:er\p{L}{0,2})?\.? ?d(?:ai|\b))|(?<=\b(?:anadolu|bogazici|marmara) )kurumlar\b(?! vergi)/gu;

const NO_TAX_ALONE = '(?:mtv|ceza|harc)\\p{L}*';
const ANY_TAX = 'vergi(?:ler\\p{L}*)?\\b';
const MENU = new RegExp(
  `\\b(?:(?:${NO_TAX_ALONE} ?/ ?)+${ANY_TAX}|${ANY_TAX}(?= ?/ ?${NO_TAX_ALONE}))(?: ?/ ?${NO_TAX_ALONE})*`,
  'gu',
);

/** "MTV/VERGİ/CEZA ÖDEMESİ" is what a bank's menu offers, whichever was paid. */
export const withoutMenu = (folded: string): string => folded.replace(MENU, 'vergi');

/** The taxes that a text names; none of "Kasım vergileri". */
export const taxesNamedIn = knownTexts((text): ReadonlySet<string> => {
  const folded = withoutMenu(abbreviated(normalizeForSearch(text))).replace(OFFICE_OF_COMPANIES, '');
  const found = TAX_WORDS.flatMap(([name, words]) => (words.test(folded) ? name : []));
  const hidden = new Set(found.flatMap((name) => WITHIN[name] ?? []));
  return new Set(found.filter((name) => !hidden.has(name)));
});

const NAMED_MONTH = new RegExp(`(${FOLDED_MONTH_NAMES.join('|')}) (\\d{4})`);

/** "2025-12" of "2025-12", "2025-Ç4" and "Ekim-Kasım-Aralık 2025 Dönemi"; none of a longer period. */
export function lastMonthOf(periodLabel: string): string | null {
  const [, month, year] = NAMED_MONTH.exec(normalizeForSearch(periodLabel)) ?? [];
  if (month) return `${year}-${String(FOLDED_MONTH_NAMES.indexOf(month) + 1).padStart(2, '0')}`;
  const [, quarterYear, quarter] = /^(\d{4})-Ç([1-4])$/.exec(periodLabel) ?? [];
  if (quarter) return `${quarterYear}-${String(3 * Number(quarter)).padStart(2, '0')}`;
  return /^\d{4}-\d{2}$/.test(periodLabel) ? periodLabel : null;
}

/** Tax debts that were deferred (6183 md. 48) or restructured are paid long after their day; many name the law alone: "7440 5. taksit". */
export const isDeferredTax = (title: string): boolean =>
  /\b(?:tecil|ertelen|taksitlendir|yapilandir|(?:gecmis|eski) donem|matrah artir|vergi barisi|(?<![\d.,])(?:6111|6183|6552|6736|7020|7143|7256|7326|7440)\b(?! ?(?:tl|₺)|[.,]\d))/.test(
    normalizeForSearch(title),
  );

/** The months that a row is about; none when its label doesn't tell. */
export function monthsOfLabel(periodLabel: string): { first: string; last: string } | null {
  const last = lastMonthOf(periodLabel);
  const year = /\b\d{4}\b/.exec(periodLabel)?.[0];
  if (!last) return year ? { first: `${year}-01`, last: `${year}-12` } : null;
  const folded = normalizeForSearch(periodLabel);
  const named = FOLDED_MONTH_NAMES.filter((name) => folded.includes(name)).length;
  return { first: addMonths(last, 1 - (periodLabel.includes('Ç') ? 3 : Math.max(named, 1))), last };
}

export const isProvisionalTax = (row: Pick<TaxDeadline, 'taxType' | 'title'> & { note?: string | null }) =>
  returnKey({ note: null, ...row }) === 'gecicivergi';

/** The calendar quarter for which a row asks provisional tax, as returns name it: "2026-Q2"; none of other taxes. */
export function provisionalTaxQuarter(row: Pick<TaxDeadline, 'taxType' | 'title' | 'periodLabel' | 'note'>) {
  if (returnKey(row) !== 'gecicivergi') return null;
  // The fourth quarter is filed in the next year, so the built-in row bears the tax year alone.
  const { periodLabel } = row;
  const month = /^\d{4}$/.test(periodLabel) ? `${periodLabel}-12` : lastMonthOf(periodLabel);
  return month && `${month.slice(0, 4)}-Q${Math.ceil(Number(month.slice(5)) / 3)}`;
}

const wordingOf = ({ taxType, title, periodLabel }: TaxDeadline) =>
  JSON.stringify([taxType, title, periodLabel]);

/** No extension has moved a deadline by more. */
export const LONGEST_EXTENSION_DAYS = 92;

const INSTALMENTS: readonly (readonly [number: string, words: RegExp])[] = [
  ['2', /(?<!\d|\b[12]\/)2(?:\/2)?[. ]*taksi[td]|taksi[td]\p{L}* ?[(-]? ?2\b|\b(?:ii|ikinci)\.? taksi[td]/u],
  [
    '1',
    /(?<!\d|\b[12]\/)1(?:\/2)?[. ]*taksi[td]|taksi[td]\p{L}* ?[(-]? ?1\b|\b(?:i|ilk|birinci)\.? taksi[td]/u,
  ],
];
export const instalmentNamedIn = (text: string): string | undefined =>
  INSTALMENTS.find(([, words]) => words.test(normalizeForSearch(text)))?.[0];

/**
 * A year's tax that was paid at once: “1. ve 2. taksit”, “Yıllık MTV”, but not “1/2. taksit”, which is the first of two, nor
 * “Yıllık gelir vergisi”, as that tax is called, or “Yıllık MTV 1. taksit”.
 */
export const namesBothInstalments = (text: string): boolean =>
  /(?<![\d/])1[. ]*(?:taksi[td]\p{L}*)? *(?:ve|ile|[-+&,]) *2[. ]*taksi[td]|\biki taksi[td]|^(?!.*taksi[td]).*(?:\btamam[iı]\b|\by[iı]ll[iı]k (?:mtv|motorlu|ta[sş][iı]t|arac|emlak))/u.test(
    normalizeForSearch(text),
  );

/** Two instalments of a year's tax are two deadlines. */
const instalmentOf = ({ title }: TaxDeadline): string => instalmentNamedIn(title) ?? '1';

/** Whether a listed row is about the period of a built-in one, whose label may be the year alone. */
function isOfItsPeriod(own: TaxDeadline, listed: TaxDeadline): boolean {
  const last = lastMonthOf(own.periodLabel);
  if (last) return lastMonthOf(listed.periodLabel) === last;
  const year = monthsOfLabel(own.periodLabel);
  return (
    year !== null &&
    monthsOfLabel(listed.periodLabel)?.last === year.last &&
    instalmentOf(listed) === instalmentOf(own) &&
    (daysBetween(own.dueDate, listed.dueDate) ?? Number.POSITIVE_INFINITY) <= LONGEST_EXTENSION_DAYS
  );
}

/** The rows of the authority's list that tell of a built-in deadline: on its day, or where an extension moved it. */
function listedAs(own: TaxDeadline, listed: readonly TaxDeadline[]): readonly TaxDeadline[] {
  const sameDay = listed.filter(({ dueDate }) => dueDate === own.dueDate);
  const later = listed.filter((row) => row.dueDate > own.dueDate && isOfItsPeriod(own, row));
  if (!sameDay.length) return later;
  // A list that was fetched again after an extension stands beside the first one.
  const first = new Set(sameDay.map(wordingOf));
  return [...sameDay, ...later.filter((row) => first.has(wordingOf(row)))];
}

/** The rows of a fetched list with those of later ones that give the same deadline another day. */
const movedRows = (listed: readonly TaxDeadline[]): (readonly [string, string])[] =>
  [...Map.groupBy(listed, wordingOf).values()]
    // Some taxes have several rows a day, which only their notes tell apart.
    .filter((rows) => new Set(rows.map(({ dueDate }) => dueDate)).size === rows.length)
    .flatMap((rows) =>
      rows.flatMap(({ id }, at) => rows.slice(at + 1).map((later) => [id, later.id] as const)),
    );

/**
 * The same of what only the authority lists, such as ledger certificates: a later list has the very row on another day. What
 * one list has on two days are two deadlines.
 */
const movedBetweenLists = (listed: readonly TaxDeadline[]): (readonly [string, string])[] =>
  [...Map.groupBy(listed, (row) => wordingOf(row) + row.note).values()].flatMap((rows) =>
    rows.flatMap((row, at) =>
      rows
        .slice(at + 1)
        .filter(
          ({ fetchedAt, dueDate }) =>
            fetchedAt !== row.fetchedAt &&
            Math.abs(daysBetween(row.dueDate, dueDate) ?? Number.POSITIVE_INFINITY) <= LONGEST_EXTENSION_DAYS,
        )
        .map(({ id }) => [row.id, id] as const),
    ),
  );

/** The rows of parameter packages with those by which another package gives the same deadline another day. */
const putOffRows = (packaged: readonly TaxDeadline[]): (readonly [string, string])[] =>
  [
    ...Map.groupBy(
      packaged.filter(({ periodLabel }) => periodLabel),
      wordingOf,
    ).values(),
  ].flatMap((rows) =>
    rows.flatMap(({ id, packageVersion }, at) =>
      rows
        .slice(at + 1)
        .flatMap((other) => (other.packageVersion === packageVersion ? [] : [[id, other.id] as const])),
    ),
  );

/** Whether a package's row came after another one's, and so holds in its place. Ids follow time; the program's own days give way. */
const cameAfter = (row: TaxDeadline, other: TaxDeadline): boolean => {
  const [own, otherOwn] = [row, other].map(({ packageVersion }) => isBuiltInVersion(packageVersion ?? null));
  return own === otherOwn ? row.id > other.id : Boolean(otherOwn);
};

/** The calendar without the days from which a later package has moved a deadline. */
export function withoutPutOff<Row extends TaxDeadline>(calendar: readonly Row[]): Row[] {
  const packaged = calendar.filter(({ source }) => source === 'paket');
  const rowOf = new Map(packaged.map((row) => [row.id, row]));
  const left = new Set(
    putOffRows(packaged).map((pair) => {
      const [one, other] = pair.map((id) => rowOf.get(id));
      return one && other && cameAfter(one, other) ? other.id : one?.id;
    }),
  );
  return calendar.filter(({ id }) => !left.has(id));
}

/** The ids of the other rows that tell of the same deadline, for each row that has such. */
export function repeatedDeadlines(calendar: readonly TaxDeadline[]): ReadonlyMap<string, readonly string[]> {
  const ofAuthority = calendar.filter(({ source }) => source === 'GIB');
  const listed = Map.groupBy(ofAuthority, returnKey);
  const pairs = calendar
    .filter(({ source }) => source === 'paket')
    .flatMap((own) => {
      const same = listedAs(own, listed.get(returnKey(own)) ?? []);
      return [...same.map(({ id }) => [own.id, id] as const), ...movedRows(same)];
    });
  const repeats = new Map<string, Set<string>>();
  const add = (id: string, other: string) => repeats.set(id, (repeats.get(id) ?? new Set()).add(other));
  for (const [own, other] of [
    ...pairs,
    ...movedBetweenLists(ofAuthority),
    ...putOffRows(calendar.filter(({ source }) => source === 'paket')),
  ]) {
    add(own, other);
    add(other, own);
  }
  return new Map([...repeats].map(([id, others]) => [id, [...others]]));
}

const isPackaged = ({ source }: TaxDeadline): boolean => source === 'paket';

/** The rows of a calendar, and for each of a package the one that came last of those that tell of its deadline. */
function standingRows<Row extends TaxDeadline>(
  calendar: readonly Row[],
  repeats: ReadonlyMap<string, readonly string[]>,
) {
  const rowOf = new Map(calendar.map((row) => [row.id, row]));
  const repeatsOf = (row: Row) => (repeats.get(row.id) ?? []).flatMap((id) => rowOf.get(id) ?? []);
  const standing = (row: Row): Row =>
    isPackaged(row)
      ? repeatsOf(row)
          .filter(isPackaged)
          .reduce((last, other) => (cameAfter(other, last) ? other : last), row)
      : row;
  return { repeatsOf, standing };
}

/** Each deadline once: as the built-in calendar words it, or on the day to which the authority moved it. */
export function withoutRepeats<Row extends TaxDeadline>(
  rows: readonly Row[],
  calendar: readonly Row[] = rows,
  repeats = repeatedDeadlines(calendar),
): Row[] {
  const { repeatsOf, standing } = standingRows(calendar, repeats);
  return rows.filter((row) => {
    if (isPackaged(row))
      return (
        standing(row) === row &&
        repeatsOf(row).every((other) => isPackaged(other) || other.dueDate <= row.dueDate)
      );
    return repeatsOf(row).every((other) => standing(other).dueDate < row.dueDate);
  });
}

/** The calendar with its deadlines on the days to which a later package or the authority moved them. */
export function onListedDays<Row extends TaxDeadline & { basis: string | null }>(
  calendar: readonly Row[],
  repeats = repeatedDeadlines(calendar),
): Row[] {
  const { repeatsOf, standing } = standingRows(calendar, repeats);
  return calendar.map((row) => {
    const { dueDate, basis } = repeatsOf(row)
      .map(standing)
      .reduce((last, other) => (other.dueDate > last.dueDate ? other : last), standing(row));
    return dueDate === row.dueDate ? row : { ...row, dueDate, basis };
  });
}

/**
 * What a calendar shows: each source's row of a deadline, on the day that holds by now. The authority's first one keeps its
 * id when the day moves, and with it the event in an exported calendar.
 */
export function onDaysThatHold<Row extends TaxDeadline & { basis: string | null }>(
  calendar: readonly Row[],
  repeats = repeatedDeadlines(calendar),
): Row[] {
  const { repeatsOf } = standingRows(calendar, repeats);
  const isListedAgain = (row: Row) =>
    !isPackaged(row) && repeatsOf(row).some((other) => !isPackaged(other) && other.dueDate < row.dueDate);
  const shown = new Set(withoutPutOff(calendar).flatMap((row) => (isListedAgain(row) ? [] : row.id)));
  return onListedDays(calendar, repeats).filter(({ id }) => shown.has(id));
}

/** Says that the calendar ends before `until`: no deadline after its last one doesn't mean that nothing is due. */
export const calendarEndNote = (last: string | null, until: string): string | null =>
  last && last < until
    ? `Vergi takvimi ${formatDateTR(last)} gününe kadar biliniyor; sonraki son günler için GİB takvimini güncelleyin.`
    : null;
