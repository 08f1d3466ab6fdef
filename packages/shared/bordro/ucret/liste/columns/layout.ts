// Where a staff list's headings stand, and which columns they name.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../../../sheets/sheet.ts';
import { isGrossHeading } from '../earnings/gross-headings.ts';
import { holdsNumber } from '../sheet/no-person.ts';
import { namesExtra } from './extras.ts';
import { headingsOf, namesForeignMoney, OPEN, plainHeader } from './headings.ts';
import { minorIn } from './table.ts';
import { namesTaxBase } from './tax-base.ts';
import { isPremiumOf, namesPremium, namesPremiumBase, namesUnemployment } from './withheld.ts';

/** Under these may also stand an amount or a yes. */
const ABSENCES = ['ucretsiz izin', 'devamsizlik', 'gelmedigi gun', 'calismadigi gun', 'calisilmayan gun'];

/** For each field its headings in plain words, the surest first. */
const HEADER_ALIASES = {
  name: ['ad soyad', 'soyad ad', 'personel', 'calisan', 'sigortali', 'isci'],
  firstName: ['ad'],
  surname: ['soyad'],
  carried: ['devreden ek odeme', 'devreden prim ikramiye', 'devreden ikramiye', 'devreden prim matrah'],
  days: [
    'prim gun',
    'prim odeme gun',
    'gun',
    'toplam gun',
    'calisma gun',
    'normal gun',
    'ucret odenen gun',
    'odenen gun',
    'ucret gun',
    'ucretli gun',
    'nottaki gun',
  ],
  missingDays: ['eksik gun', 'eksik calisma gun', 'ucretsiz izin gun', 'devamsizlik gun', ...ABSENCES],
  treasury: ['hazine indirim', 'hazine', 'indirim', 'tesvik'],
  law: ['kanun', 'kanun no', 'kanun numarasi', 'kanun kodu', 'kanun tur', 'tesvik kanun', 'tesvik kanunu'],
  disability: ['engellilik derece', 'engellilik', 'engellilik durum', 'gelir vergi engellilik orani'],
  disabledShare: ['engellilik orani', 'engellilik yuzdesi', 'engellilik orani %', 'engellilik %'],
} satisfies Record<string, string[]>;
type Field = keyof typeof HEADER_ALIASES;
export type Columns = Partial<Record<Field, number>>;
const FIELDS = Object.keys(HEADER_ALIASES) as Field[];

const SHORTEST_MONTH = 28;
const LONGEST_MONTH = 31;

/** Titles, the company's name and the period may stand above the headings. */
export const HEADER_SEARCH_ROWS = 20;

/** Where each field's column is; of several that would do, the one with the surest heading. */
export const columnsIn = (headings: readonly string[]): Columns =>
  Object.fromEntries(
    FIELDS.flatMap((field) => {
      const alias = HEADER_ALIASES[field].find((text) => headings.includes(text));
      return alias ? [[field, headings.indexOf(alias)]] : [];
    }),
  );

export const isKnown = (heading: string): boolean =>
  isGrossHeading(heading) ||
  namesExtra(heading) ||
  namesTaxBase(heading) ||
  FIELDS.some((field) => HEADER_ALIASES[field].includes(heading));

/** In a payslip list the column tells how much the discount was, not which. */
function holdsAmounts(rows: readonly Row[], column = -1): boolean {
  const amounts = rows
    .filter(holdsNumber)
    .flatMap((row) => (cellText(row[column]) ? readNumber(row[column]) : []));
  return amounts.every(({ error }) => !error) && amounts.some(({ value }) => value?.gt(1));
}

const MISSED =
  /^(?!.*\b(neden\w*|kod\w*|saat\w*|tutar\w*|sebe\w*)\b).*\b(eksik|noksan|kesilecek|devams\w*|gelme\w*|ucretsiz|(ucr|u) izin|kesinti gun\w*)\b/;
const OTHER_COUNT =
  /\b(izi?n\w*|rapor\w*|tatil\w*|istirahat|kalan|saat\w*|mesai saat\w*|fazla|yemek|yol|yas\w*|cocuk\w*|kidem\w*|no|sira|sicil|ihbar|is gun\w*|neden\w*|kod\w*|odeme|dogum|deneme|uzaktan|avans|vade|hafta\w*|ders\w*|kat|oda|masa|belge|tur|kanun|sure\w*(?! gun)|yil|ar ge|arge|proje\w*|diger)\b/;
const OTHER_TEXT =
  /\b(gorev(?!li)\w*|unvan\w*|departman|bolum|birim|adres|not|aciklama|firma|isyeri|sube|meslek|banka|durum)\b/;

const NAMES_DISABILITY = /\b(engel\w*|ozur\w*|sakat\w*|malul\w*|vergi indirimi)\b/;
const SAYS_DEGREE = /^([1-3]|i{1,3})( derece)?$|^(var|yok|evet|hayir|e|h|x)$/;

const OF_WORK =
  /^p ?g s?$|^pgs?$|^((p|prim|sgk|ssk|puantaj|calis\w*|cal|c|fiil\w*|bordro|toplam|top|t|hak\w*|edilen|odene\w*|hizmet) )+gun\w*$/;

/** "2 gün", or "yok" */
const withoutUnit = (cell: Cell): Cell =>
  typeof cell === 'string' ? cell.replace(/(?<=\d)\s*gün$|^yok$/i, '') : cell;

/** What a column holds tells what it is, however its heading names it. */
function columnsByContent(rows: readonly Row[], { titles, headings, columns }: Layout): Columns {
  const named = columns.name ?? columns.firstName;
  // A sum below the people may have no name either.
  const people = rows.filter(
    (row) =>
      !row.some(namesTotal) &&
      row.filter((cell) => cellText(cell)).length > 1 &&
      (named === undefined || cellText(row[named])),
  );
  const known = Object.values(columns);
  const open = titles.flatMap((title, column) => {
    const cells = people.map((row) => row[column] ?? null).filter((cell) => cellText(cell));
    const name = normalizeImportText(title);
    return cells.length && name && !isKnown(headings[column] ?? '') && !known.includes(column)
      ? [{ column, name, cells }]
      : [];
  });
  const counts = open.flatMap(({ column, name, cells }) => {
    const days = cells.map((cell) => readNumber(withoutUnit(cell)).value?.toNumber() ?? Number.NaN);
    return days.every((count) => Number.isInteger(count) && count >= 0 && count <= LONGEST_MONTH)
      ? [{ column, name, days }]
      : [];
  });
  const missing = counts.find(({ name }) => MISSED.test(name))?.column;
  const { missingDays = missing } = columns;
  /** The month's days may stand beside those that are missing: they are everybody's. */
  const isOfMonth = (days: readonly number[]) => missingDays !== undefined && new Set(days).size < 2;
  const worked = counts.find(({ name, days }) => {
    if (days.length < people.length || isOfMonth(days) || MISSED.test(name) || OTHER_COUNT.test(name))
      return false;
    // Most have worked the whole month.
    const most = Math.max(...days);
    const isMonth =
      most >= SHORTEST_MONTH && days.filter((count) => count === most).length * 2 >= days.length;
    return isMonth || OF_WORK.test(name);
  })?.column;
  const names = open.find(({ name, cells }) => {
    const texts = cells.map(normalizeImportText);
    const isOwn = new Set(texts).size * 10 >= people.length * 9;
    return isOwn && !OTHER_TEXT.test(name) && texts.every((text) => /^[a-z]+( [a-z]+)+$/.test(text));
  })?.column;
  const disability = open.find(
    ({ name, cells }) =>
      NAMES_DISABILITY.test(name) && cells.every((cell) => SAYS_DEGREE.test(normalizeImportText(cell))),
  )?.column;
  return {
    ...(missingDays !== undefined && { missingDays }),
    ...(columns.disability === undefined && disability !== undefined && { disability }),
    ...(columns.days === undefined && worked !== undefined && { days: worked }),
    ...((columns.name ?? columns.firstName) === undefined && names !== undefined && { name: names }),
  };
}

export interface Layout {
  /** Its headings take two rows. */
  isDouble: boolean;
  headerRow: number;
  /** As they stand in the list, and in plain words. */
  titles: readonly Cell[];
  headings: readonly string[];
  columns: Columns;
  matchedCount: number;
}

const OTHER_GROSS =
  /\b(net|gun\w*|saat\w*|yil\w*|eski|fark\w*|mesai|prim|ikramiye|izi?n\w*|odeme|kidem|ihbar|taz\w*|isveren|maliyet|asgari|matrah|ek|kumulatif|devreden|kesinti|zam\w*|artis|tur|birim|hafta\w*)\b/;
const OTHER_MEASURE = /\b(net|gun\w*|saat\w*|hafta\w*|yil\w*|bin|eski|fark\w*|avans|haric)\b/;
/** Of a whole month, whatever was earned in it. */
const AGREED_WAGE =
  /^(sozlesme\w*|anlas\w*|kararlas\w*|temel|kok|ana|esas|baz|taban|kadro|sabit)( \w+)? (ucret|maas)$/;

/** "Sözleşme Brüt Ücreti": where no column has a sure heading, one of amounts that speaks of the gross or agreed wage is it. */
function withAssumedWage(layout: Layout, rows: readonly Row[]): Layout[] {
  const { headings, headerRow } = layout;
  const columns = { ...layout.columns, ...columnsByContent(rows.slice(headerRow + 1), layout) };
  if ((columns.name ?? columns.firstName) === undefined) return [];
  const titleAlone = (at: number) => {
    const title = cellText(layout.titles[at]);
    return namesForeignMoney(title) ? '' : plainHeader(title.replace(/\(.*?\)/g, ''));
  };
  const [column, another, third] = headings.flatMap((heading, at) =>
    (((/\bbrut\b/.test(heading) || AGREED_WAGE.test(heading)) && !OTHER_GROSS.test(heading)) ||
      // "Maaş (Temmuz zamlı)"
      (isGrossHeading(titleAlone(at)) && !OTHER_MEASURE.test(heading))) &&
    // The next workplace's people may stand below the same headings.
    holdsAmounts(
      rows.slice(headerRow + 1).filter((row) => cellText(row[at]) !== cellText(rows[headerRow]?.[at])),
      at,
    )
      ? [at]
      : [],
  );
  if (column === undefined || third !== undefined) return [];
  if (another !== undefined) {
    // "Temel Ücret, Tahakkuk Eden Brüt": whoever has less in one of them than in the other has earned that, and his
    // colleagues all of theirs. "Yemek Brüt" is nobody's wage.
    const people = rows
      .slice(headerRow + 1)
      .map((row) => [column, another].map((at) => minorIn(row[at] ?? null) || 0));
    const isEarned =
      people.every(([agreed = 0, earned = 0]) => earned <= agreed) &&
      people.some(([agreed, earned]) => agreed && agreed === earned);
    return isEarned
      ? [{ ...layout, headings: headings.with(column, 'brut ucret').with(another, 'hak edilen') }]
      : [];
  }
  const heading = headings[column] ?? '';
  const wage = /\bbrut\b/.test(heading) ? 'brut ucret' : 'ucret';
  return [
    { ...layout, headings: headings.with(column, AGREED_WAGE.test(heading) ? `guncel ${wage}` : wage) },
  ];
}

const DAYS_PAY = /^(gun|gunluk|yevmiye)( (brut|ucret|kazanc|yevmiye))*$/;
const EARNED = /^(toplam )?(tutar|istihkak)$|^toplam$/;

/** "Yevmiye, Gün, Tutar": where a day's pay times the days comes to a third column, that is what was earned. */
function withPayOfDays(layout: Layout, rows: readonly Row[]): Layout[] {
  const { headings, headerRow, columns } = layout;
  const rate = headings.findIndex((heading, column) => column !== columns.days && DAYS_PAY.test(heading));
  const people = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const numberIn = (row: Row, column = -1) => readNumber(row[column] ?? null).value?.toNumber() ?? 0;
  const paid = people.filter((row) => numberIn(row, rate) > 0 && numberIn(row, columns.days) > 0);
  const earned = headings.findIndex(
    (heading, column) =>
      EARNED.test(heading) &&
      // Whoever missed a day may be paid otherwise.
      paid.filter((row) => {
        const days = numberIn(row, columns.days);
        // A day's pay was rounded to kuruş.
        return Math.abs(numberIn(row, rate) * days - numberIn(row, column)) <= days / 100;
      }).length *
        2 >
        paid.length,
  );
  return paid.length && earned >= 0 ? [{ ...layout, headings: headings.with(earned, 'hak edilen') }] : [];
}

/** "Aylık Kazanç", "Toplam": whatever its name, the last column of which most people's premiums were taken is their gross. */
function withPremiumsGross(layout: Layout, rows: readonly Row[]): Layout[] {
  const { headings, headerRow, columns } = layout;
  // "Prim" alone may be a bonus.
  const premium = headings.findIndex(
    (heading) => namesPremium(heading) && heading !== 'prim' && !namesUnemployment(heading),
  );
  const people = rows
    .slice(headerRow + 1)
    .filter((row) => !row.some(namesTotal) && minorIn(row[premium] ?? null) > 0);
  const column = headings.findLastIndex(
    (heading, at) =>
      heading &&
      !namesPremiumBase(heading) &&
      people.filter((row) => isPremiumOf(minorIn(row[premium] ?? null), minorIn(row[at] ?? null))).length *
        2 >
        people.length,
  );
  const isNamed = (columns.name ?? columns.firstName) !== undefined;
  return isNamed && people.length && column >= 0
    ? [{ ...layout, headings: headings.with(column, 'brut toplam') }]
    : [];
}

const LATEST_YEAR = 2100;

export function layoutOf(rows: readonly Row[]): Layout | null {
  const start = Math.max(
    rows.findIndex((row) => !isEmptyRow(row)),
    0,
  );
  const layouts = rows.slice(start, start + HEADER_SEARCH_ROWS).map((row, at): Layout => {
    const headerRow = start + at;
    const above = rows[headerRow - 1];
    const names = row.map(plainHeader);
    const isHeading =
      names.some((name) => OPEN.test(name) || isKnown(name)) && !row.some((cell) => readNumber(cell).value);
    const titles = isHeading ? headingsOf(row, above) : row;
    const headings = titles.map(plainHeader);
    return {
      headerRow,
      titles,
      headings,
      columns: columnsIn(headings),
      matchedCount: headings.filter(isKnown).length,
      isDouble: isHeading && above !== undefined && headings.some((name, at) => name !== names[at]),
    };
  });
  // "Aylık brüt" beside somebody's 60.000 is no heading; days and years may be.
  const isPerson = (titles: Row) => titles.some((cell) => readNumber(cell).value?.gt(LATEST_YEAR));
  const sure = layouts.filter(({ headings, titles }) => headings.some(isGrossHeading) && !isPerson(titles));
  const [best] = (
    sure.length
      ? sure
      : layouts.flatMap((layout) => {
          const proven = withPremiumsGross(layout, rows);
          return proven.length ? proven : [...withAssumedWage(layout, rows), ...withPayOfDays(layout, rows)];
        })
  ).sort((a, b) => b.matchedCount - a.matchedCount || Number(b.isDouble) - Number(a.isDouble));
  if (!best) return null;
  if (holdsAmounts(rows.slice(best.headerRow + 1), best.columns.treasury)) delete best.columns.treasury;
  const { missingDays = -1 } = best.columns;
  const isCount = (row: Row) => {
    const { value, error } = readNumber(withoutUnit(row[missingDays] ?? null));
    return row.some(namesTotal) || (!error && !value?.gt(LONGEST_MONTH));
  };
  if (ABSENCES.includes(best.headings[missingDays] ?? '') && !rows.slice(best.headerRow + 1).every(isCount))
    delete best.columns.missingDays;
  return { ...best, columns: { ...best.columns, ...columnsByContent(rows.slice(best.headerRow + 1), best) } };
}
