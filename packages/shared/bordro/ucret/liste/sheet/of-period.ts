// What a staff list says of several months, or of people below a heading of their own, as it stands for the payroll's.

import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../../../text/dates.ts';
import { saysDisabled } from '../columns/cells.ts';
import { namesExtra } from '../columns/extras.ts';
import { plainHeader } from '../columns/headings.ts';
import { HEADER_SEARCH_ROWS, isKnown, type Layout } from '../columns/layout.ts';
import { minorIn } from '../columns/table.ts';
import { isGrossHeading, RAISED } from '../earnings/gross-headings.ts';
import { FULL_MONTH } from '../earnings/part-of-month.ts';
import { DAY } from '../person/remarks.ts';
import { traitOfWord } from '../person/traits.ts';
import { wageBeforeRaise } from './worded-wages.ts';

const MONTH_OR_YEAR = new RegExp(`\\b(${FOLDED_MONTH_NAMES.join('|')}|20\\d\\d)\\b`, 'g');
const LONGEST_MONTH = 31;
const MONTH_TITLE = new RegExp(
  `\\b((?:${FOLDED_MONTH_NAMES.join('|')})(?: 20\\d\\d)?) (?:ayi?|donemi?)\\b`,
  'g',
);

/** "Ara" and "eki" are words of their own. */
const SHORT_MONTH = /^(?:oca|sub|mar|nis|may|haz|tem|agu|eyl|kas)\b/;
const monthNamed = (month: string): string => FOLDED_MONTH_NAMES[Number(month) - 1] ?? month;
/** "01/2026 Prim" and "Ocak Ayı Primi" as "ocak 2026 prim" and "ocak prim". */
const withMonthNames = (cell: Cell): string =>
  normalizeImportText(cell)
    .replace(SHORT_MONTH, (short) => FOLDED_MONTH_NAMES.find((name) => name.startsWith(short)) ?? short)
    .replace(/\b(0?[1-9]|1[0-2]) (20\d\d)\b/, (_, month, year) => `${monthNamed(month)} ${year}`)
    .replace(/\b(20\d\d) (0[1-9]|1[0-2])\b/, (_, year, month) => `${monthNamed(month)} ${year}`)
    .replace(MONTH_TITLE, '$1');

/** "Ocak Primi" as "Primi", in the list's own letters. */
function withoutMonth(cell: Cell, plain: string): string {
  const rest = cellText(cell)
    .split(/\s+/)
    .filter((word) => !withMonthNames(word).match(MONTH_OR_YEAR))
    .join(' ');
  return normalizeImportText(rest) === plain ? rest : plain;
}

/** "Ocak Brüt", "2026 Ücreti", or "Ocak" below "Brüt Ücret": whose month or year it is, and of what. */
function wageOf(cell: Cell, group: string): { times: string[]; title: string } | null {
  const text = withMonthNames(cell);
  const times = text.match(MONTH_OR_YEAR) ?? [];
  const own = text.replace(MONTH_OR_YEAR, '').trim();
  const title = own ? withoutMonth(cell, own) : group;
  return times.length && isGrossHeading(plainHeader(title)) ? { times, title } : null;
}

const FROM_DAY = /\b(\d+|[dt][ae]n|itibaren|sonra(si)?|tarih(li|inden|i)?|gecerli)\b ?/g;

/** "01.07.2026'dan itibaren brüt ücret" is the new wage from that month on. */
function withDatedWages(row: Row, period: string): Row {
  const datedFrom = (cell: Cell) => {
    const [from] = cellText(cell).match(DAY) ?? [];
    const day = from ? readDate(from) : null;
    const plain = normalizeImportText(cell).replace(FROM_DAY, '').trim();
    // In the list's own letters, as its user is told of it.
    const own = cellText(cell).replace(DAY, '').replace(/[()]/g, '').trim();
    const title = normalizeImportText(own) === plain ? own : plain;
    return day && monthOf(day) <= period && isGrossHeading(plainHeader(title)) ? { day, title } : null;
  };
  const dated = row.map(datedFrom);
  const last = dated.reduce((best, one) => (one && (!best || one.day > best.day) ? one : best), null);
  return last
    ? row.map((cell, at) =>
        dated[at] === last ? `Yeni ${last.title.replace(/^(yeni|zaml[ıi]|g[üu]ncel) /i, '')}` : cell,
      )
    : row;
}

/** Of a column of wages for each month or year only the payroll's own counts. */
export function withOwnWages(sheet: readonly Row[], period: string): readonly Row[] {
  const rows = sheet.map((row, at) => (at < HEADER_SEARCH_ROWS ? withDatedWages(row, period) : row));
  const own = [FOLDED_MONTH_NAMES[Number(period.slice(5)) - 1], period.slice(0, 4)];
  /** "Temmuz-Aralık" has August, too. */
  const isWithin = (times: readonly string[]) => {
    const [from = 0, to = 0, another] = times.flatMap((time) => FOLDED_MONTH_NAMES.indexOf(time) + 1 || []);
    const month = Number(period.slice(5));
    return (
      !another &&
      from <= month &&
      month <= to &&
      times.every((time) => !/\d/.test(time) || own.includes(time))
    );
  };
  const hasBegun = (times: readonly string[]) =>
    times.every((time) =>
      /\d/.test(time) ? own.includes(time) : FOLDED_MONTH_NAMES.indexOf(time) < Number(period.slice(5)),
    );
  for (const [at, row] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const above = rows[at - 1] ?? [];
    let group = '';
    const wages = row.map((cell, column) => {
      group = cellText(above[column]) || group;
      return wageOf(cell, group);
    });
    const named = wages.filter((wage) => wage !== null);
    const isOwn = (times: readonly string[]) => times.every((time) => own.includes(time)) || isWithin(times);
    if (named.length < 2 && row.some((cell) => isGrossHeading(plainHeader(cell)))) {
      // "Temmuz Zamlı Brüt" beside the wage of before holds since July.
      const isRaised = (wage: (typeof wages)[number]) =>
        wage && RAISED.includes(plainHeader(wage.title)) && hasBegun(wage.times);
      if (!wages.some(isRaised)) continue;
      return rows.with(
        at,
        row.map((cell, column) => (isRaised(wages[column] ?? null) ? (wages[column]?.title ?? cell) : cell)),
      );
    }
    if (named.filter(({ times }) => isOwn(times)).length !== 1) continue;
    const titles = row.map((cell, column) => {
      const wage = wages[column];
      return wage && isOwn(wage.times) ? wage.title : cell;
    });
    // Last year's wage may prove the raise.
    const isOther = wages.map((wage) => wage?.times.some((time) => !/\d/.test(time)) && !isOwn(wage.times));
    return rows
      .with(at, titles)
      .map((cells, index) =>
        index > at ? cells.map((cell, column) => (isOther[column] ? null : cell)) : cells,
      );
  }
  return rows;
}

const monthsIn = (cell: Cell): string[] =>
  FOLDED_MONTH_NAMES.filter((name) => withMonthNames(cell).split(' ').includes(name));

/**
 * What several months make up is no month's pay: a column with their sum falls away. Below "Ocak, Şubat, Mart" alone stand
 * what the sum's heading names, or days.
 */
export function withoutSumOfMonths(rows: readonly Row[], period: string): readonly Row[] {
  const own = FOLDED_MONTH_NAMES[Number(period.slice(5)) - 1] ?? '';
  for (const [at, row] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const months = row.flatMap((cell, column) => {
      const [month, another] = monthsIn(cell);
      const name = withMonthNames(cell).replace(MONTH_OR_YEAR, '').trim();
      return month && !another ? [{ column, month, name }] : [];
    });
    const [first] = months;
    const alike = months.filter(({ name }) => name === first?.name);
    if (alike.length < 2) continue;
    const below = rows.slice(at + 1);
    // "Gün, Brüt" may stand below each month.
    if (!below.find((cells) => !isEmptyRow(cells))?.some((cell) => minorIn(cell) > 0)) continue;
    const sumOf = (cells: Row) =>
      alike.reduce((sum, { column }) => sum + (minorIn(cells[column] ?? null) || 0), 0);
    const told = below.filter((cells) => sumOf(cells) > 0);
    const sums = row.flatMap((cell, column) =>
      cellText(cell) &&
      !alike.some((one) => one.column === column) &&
      told.length > 0 &&
      told.every((cells) => Math.abs(minorIn(cells[column] ?? null) - sumOf(cells)) <= 100)
        ? [column]
        : [],
    );
    const isBare =
      first?.name === '' && !alike.some(({ column }) => cellText(rows[at - 1]?.[column] ?? null));
    const areDays = told.every((cells) =>
      alike.every(({ column }) => minorIn(cells[column] ?? null) <= LONGEST_MONTH * 100),
    );
    const isGross = sums.some((column) => isGrossHeading(plainHeader(row[column] ?? null)));
    const title = areDays ? 'Gün' : isGross ? 'Brüt Ücret' : null;
    const ofOwn = isBare && title ? alike.find(({ month }) => month === own) : undefined;
    if (!sums.length && !ofOwn) continue;
    const dropped = [...sums, ...(ofOwn ? alike.map(({ column }) => column) : [])];
    return rows.map((cells, index) =>
      index < at
        ? cells
        : cells.map((cell, column) => {
            if (column === ofOwn?.column) return index === at ? title : cell;
            return dropped.includes(column) ? null : cell;
          }),
    );
  }
  return rows;
}

/**
 * "Mart Gün, Mart Brüt, Nisan Gün, Nisan Brüt", or "Gün, Brüt" below each month: of columns that stand there for several
 * months only the payroll's own are left.
 */
export function withOwnColumns(rows: readonly Row[], period: string): readonly Row[] {
  const own = FOLDED_MONTH_NAMES[Number(period.slice(5)) - 1] ?? '';
  const monthOfTitle = (cell: Cell) => {
    const named = FOLDED_MONTH_NAMES.filter((name) => withMonthNames(cell).split(' ').includes(name));
    return named.length === 1 ? named[0] : undefined;
  };
  const isMonth = (cell: Cell) => withMonthNames(cell).replace(MONTH_OR_YEAR, '').trim() === '';
  for (const [at, row] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const above = rows[at - 1] ?? [];
    let group: string | undefined;
    const columns = row.map((cell, column) => {
      if (cellText(above[column]))
        group = isMonth(above[column] ?? null) ? monthOfTitle(above[column] ?? null) : undefined;
      const month = monthOfTitle(cell) ?? group;
      return { month, name: plainHeader(withMonthNames(cell).replace(MONTH_OR_YEAR, '')) };
    });
    const ofOwn = columns.filter(({ month, name }) => month === own && name).map(({ name }) => name);
    const others = columns.flatMap(({ month, name }, column) =>
      month && month !== own && ofOwn.includes(name) ? [column] : [],
    );
    if (!others.length || !ofOwn.some(isKnown)) continue;
    const titles = row.map((cell, column) => {
      const { month, name = '' } = columns[column] ?? {};
      const isOnly =
        ofOwn.filter((one) => one === name).length === 1 && !row.some((one) => plainHeader(one) === name);
      return month === own && isOnly && isKnown(name) && !isGrossHeading(name) && !namesExtra(name)
        ? name
        : cell;
    });
    return rows.with(at, titles).map((cells, index) =>
      index < at - 1
        ? cells
        : cells.map((cell, column) => {
            // Without the month above it "Prim" is the payroll's own.
            const isOwnMonth = index === at - 1 && isMonth(cell) && monthOfTitle(cell) === own;
            return others.includes(column) || isOwnMonth ? null : cell;
          }),
    );
  }
  return rows;
}

/** "Mart İkramiyesi" is March's bonus, and none of June's. */
export function withOwnBonuses(titles: readonly Cell[], period: string): Cell[] {
  const own = [FOLDED_MONTH_NAMES[Number(period.slice(5)) - 1], period.slice(0, 4)];
  const headings = titles.map(plainHeader);
  return titles.map((title) => {
    const times = withMonthNames(title).match(MONTH_OR_YEAR) ?? [];
    if (!times.length || !times.every((time) => own.includes(time))) return title;
    const rest = withMonthNames(title).replace(MONTH_OR_YEAR, '').trim();
    const plain = [rest, `donem ${rest}`].find((one) => {
      const name = plainHeader(one);
      return namesExtra(name) && !headings.includes(name);
    });
    return plain === rest ? withoutMonth(title, rest) : (plain ?? title);
  });
}

const SECTIONS: readonly (readonly [string, RegExp])[] = [
  ['Ayrılan', /\b(ayrilan|cikan|cikis yapan)(lar)?\b/],
  ['Yeni', /\b(yeni|ise) (giren|baslayan|alinan)(lar)?\b|^(yeni )?girenler$/],
  ['Stajyer', /\b(stajy?er|cirak)(lar|ler)?\b/],
  ['Ücretsiz izin', /\b(ucretsiz|dogum|analik) (izin|izni)|\basker(de|lik)/],
  ['Emekli', /^(calisan )?emekli(ler)?( personel| calisan)?(lar|ler)?$/],
];

const PENSIONERS = /^(emekli|sgdp( ?li)?)( (personel|calisan|isci|ucret|maas|aylik|liste|bordro)\w*)+$/;
const DOCUMENT = /\bbelge (?:tur\w* )?(?:kod\w* )?(\d+)\b/;

/** "NET ÜCRETLİLER", "SGDP'li personel" or "Belge türü: 02", as a cell of somebody's own says it. */
function wordsOfSection(title: string): string | undefined {
  const [, code] = DOCUMENT.exec(normalizeImportText(title)) ?? [];
  const said = title.split(/[()]/).flatMap((part) => {
    const one = part.replace(/(?<=\p{L}{2})l[ae]r(?!\p{L})/giu, '').trim();
    return [one, normalizeImportText(one).replace(/ (personel|calisan|isci|olan)\w*$/, '')];
  });
  // "Emekli personel ücret listesi"
  if (PENSIONERS.test(normalizeImportText(title))) return 'Emekli';
  return (code ? [`belge ${code}`] : said).find((words) => {
    const trait = traitOfWord(normalizeImportText(words));
    return (trait && trait !== 'ordinary' && trait !== 'monthly') || saysDisabled(words);
  });
}

/** "İŞTEN AYRILANLAR" above some of the people says of each what another list has in a column. */
export function withSections(rows: readonly Row[], headerRow: number): readonly Row[] {
  let status: string | undefined;
  let isFound = false;
  const day = rows[headerRow]?.findIndex((title) => plainHeader(title) === 'tarih') ?? -1;
  /** "Tarih" is when they left below one heading, and when they came below the other. */
  const statusOf = (row: Row) => {
    const date = readDate(row[day] ?? null);
    if (status === 'Ayrılan') return date ? `${formatDateTR(date)} ayrıldı` : status;
    return status === 'Yeni' ? date && `${formatDateTR(date)} giriş` : status;
  };
  const told = rows.map((row, at) => {
    const [only, another] = row.map(cellText).filter(Boolean);
    if (at <= headerRow) {
      // The title of the whole list may be such a heading.
      if (at < headerRow && only && !another) status = wordsOfSection(only);
      return undefined;
    }
    if (only && !another && /\p{L}/u.test(only))
      status = SECTIONS.find(([, name]) => name.test(normalizeImportText(only)))?.[0] ?? wordsOfSection(only);
    else if (status) isFound = true;
    return another ? statusOf(row) : undefined;
  });
  if (!isFound) return rows;
  const width = Math.max(...rows.map(({ length }) => length));
  const withCell = (row: Row, cell: Cell): Row => [
    ...Array.from({ length: width }, (_, column) => row[column] ?? null),
    cell,
  ];
  return rows.map((row, at) =>
    at === headerRow ? withCell(row, 'Durum') : told[at] ? withCell(row, told[at]) : row,
  );
}

/** Beside the old wage and the new one a day of this name is that of the raise. */
const RAISED_ON = /\b(zam\w*|artis\w*|gecerli\w*|yururluk\w*|uygulama|itibar\w*)\b|^tarih$/;

/** A raise that comes later isn't paid yet, one amid the month from its day on. */
export function withRaisesInTime(
  rows: readonly Row[],
  { headerRow, headings }: Layout,
  period: string,
): { rows: readonly Row[]; column: number } {
  const holdsDays = (column: number) =>
    rows.some((row, at) => at > headerRow && readDate(row[column] ?? null));
  const day = headings.findIndex((heading, column) => RAISED_ON.test(heading) && holdsDays(column));
  const raised = headings.findIndex((heading) => RAISED.includes(heading));
  const before = wageBeforeRaise(headings);
  if (day < 0 || raised < 0 || before < 0) return { rows, column: -1 };
  const wageOn = (row: Row): number | null => {
    const from = readDate(row[day] ?? null);
    const [old, now] = [minorIn(row[before] ?? null), minorIn(row[raised] ?? null)];
    if (!from || !old || !now || monthOf(from) < period) return null;
    if (monthOf(from) > period) return old;
    // Every month's wage is that of 30 days.
    const daysBefore = Math.min(Number(from.slice(8)) - 1, FULL_MONTH);
    return Math.round(now + ((old - now) * daysBefore) / FULL_MONTH);
  };
  return {
    column: day,
    rows: rows.map((row, at) => {
      const wage = at > headerRow ? wageOn(row) : null;
      return wage === null ? row : row.with(raised, wage / 100);
    }),
  };
}
