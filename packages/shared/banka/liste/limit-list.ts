import { currencyOfHeading, currencyOfTitles, headingWithoutCurrency } from '../../kur/heading-currency.ts';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { namesTotal } from '../../sheets/list-total.ts';
import { rowState, STATE_HEADING } from '../../sheets/row-state.ts';
import { type Cell, cellText, normalizeHeader, type Row, type SheetData } from '../../sheets/sheet.ts';
import { formatDateTR } from '../../text/dates.ts';
import { toTurkishLower } from '../../text/folding.ts';
import { type BankFinder, CHOOSE_BANK } from './bank-names.ts';
import { isTotalLabel, parseImportCurrency, parseImportDate, parseImportMoney } from './cells.ts';
import { LIMIT_IMPORT_MAX_LINES } from './limits.ts';
import {
  assertDistinctColumns,
  assertLineCount,
  BANK_LABELS,
  bestOf,
  bodyRows,
  CURRENCY_LABELS,
  type HeaderLabels,
  headRows,
  isLabel,
  isLiraFor,
  isMapped,
  labels,
  type Mapping,
  mappingOf,
  NO_MAPPING,
  ownTotalWarnings,
  titlesOf,
  unitReader,
} from './mapping.ts';
import { problemsOf } from './product-lines.ts';
import { LIMIT_FIELDS, type LimitAction, type LimitField } from './vocabulary.ts';

const PARENTS = {
  group: ['grup'],
  // A list that states only one limit and one risk for each bank means the whole of them.
  total: ['toplam', 'genel', ''],
  cash: ['nakit', 'nakdi'],
  noncash: labels('gayri nakdi, gayrinakdi, gayri nakit, gayrinakit, g nakdi, g nakit'),
};
const CHILDREN = { Limit: ['limit', 'limiti'], Risk: ['risk', 'riski', 'kullanim', 'kullanimi'] };
/** What a bank has granted and what was drawn of it, where nothing names a part of them. */
const PLAIN = {
  Limit: labels('tahsis edilen limit, tahsisli limit, onayli limit'),
  Risk: labels('kullanilan risk, kullanilan limit, kullanilan tutar, kullanilan, kullanim'),
};

const LIMIT_HEADER_LABELS: HeaderLabels = {
  bank: BANK_LABELS,
  company: labels('sirket, sirket adi, sirket unvani, firma, firma adi, firma unvani, unvan'),
  currency: CURRENCY_LABELS,
  ...Object.fromEntries(
    Object.entries(PARENTS).flatMap(([scope, parents]) =>
      (['Limit', 'Risk'] as const).map((measure) => [
        scope + measure,
        [
          ...parents.flatMap((parent) =>
            CHILDREN[measure].flatMap((child) => [
              `${parent} ${child}`.trim(),
              `${parent} kredi ${child}`.trim(),
            ]),
          ),
          ...(scope === 'total' ? PLAIN[measure] : []),
        ],
      ]),
    ),
  ),
};

const HEADINGS = Object.values(LIMIT_HEADER_LABELS).flat();

/** The heading without the currency and the unit of its amounts. */
const plainHeading = (heading: string) => headingWithoutCurrency(heading).replace(/ (bin|milyon|000)$/, '');

/** Headings of two rows as one, with merged cells: a word above spans to the right, a whole heading down. */
function combined(direct: readonly string[], above: readonly string[] = []): string[] {
  let parent = '';
  const [scopes, measures] = [PARENTS, CHILDREN].map((words) => Object.values(words).flat());
  return Array.from({ length: Math.max(direct.length, above.length) }, (_, column) => {
    const [cell, over] = [direct[column] ?? '', above[column] ?? ''];
    if (over) parent = scopes?.includes(over) || measures?.includes(over) ? over : '';
    if (parent && measures?.includes(cell) && !measures.includes(parent)) return `${parent} ${cell}`;
    if (cell && scopes?.includes(cell) && measures?.includes(parent)) return `${cell} ${parent}`;
    return !cell && HEADINGS.includes(over) ? over : cell;
  });
}

const HEADING_WORDS = [...HEADINGS, ...Object.values(PARENTS).flat()];

/** Headings return on each page of a printed list, in two rows where the first ones stand in two. */
function isRepeatedHeading(bank: string, amounts: readonly Cell[]): boolean {
  const filled = amounts.filter((cell) => cellText(cell));
  return (
    (!bank || isLabel(bank, BANK_LABELS)) &&
    filled.length > 0 &&
    filled.every((cell) => isLabel(cell, HEADING_WORDS))
  );
}

const mappedAmounts = (mapping: Mapping) => LIMIT_FIELDS.filter(({ key }) => isMapped(mapping, key));

export const detectLimitMapping = (rows: readonly Row[]): Mapping =>
  bestOf(
    headRows(rows).flatMap((direct, header, head) =>
      // Joined first: "Limit" under "Nakdi" is no total.
      [combined(direct, head[header - 1]), direct].map((headings) =>
        mappingOf(headings.map(plainHeading), header, LIMIT_HEADER_LABELS),
      ),
    ),
    (mapping) => (isMapped(mapping, 'bank') ? 1 + mappedAmounts(mapping).length : 0),
  ) ?? NO_MAPPING;

type Column = `${LimitField}Minor`;
/** Of the mapped columns only; none for an empty cell. */
export type LimitAmounts = Partial<Record<Column, number | null>>;

export interface LimitLine {
  key: string;
  sourceRow: number;
  bank: string;
  bankId: string | null;
  company: string;
  currency: string;
  values: LimitAmounts;
  /** The labels of the amounts that couldn't be read. */
  unreadable: string[];
  /** What the list says of a limit that isn't in force any more; empty else. */
  ended: string;
  /** Its last day, as the list has it; empty where it says none. */
  lastDay: string;
  /** Of which day its amounts are, as the list has it; empty where it says none. */
  reportDay: string;
}

/** No bank is called so. */
const isSum = (bank: Cell): boolean => isTotalLabel(bank) || namesTotal(bank);

/** Some lists have a row for each kind of limit, which a column names beside one limit and one risk. */
function kindReader(sheet: SheetData, mapping: Mapping) {
  const { header: _, ...fields } = mapping;
  const mapped = new Set(Object.values(fields));
  const kindOf = (cell: Cell) =>
    Object.entries(PARENTS).find(([, names]) => cellText(cell) && isLabel(cell, names))?.[0];
  const body = bodyRows(sheet, mapping).filter(({ cell }) => cellText(cell('bank')) && !isSum(cell('bank')));
  const isPlain = mappedAmounts(mapping).every(({ key }) => key.startsWith('total'));
  const column = body[0]?.row.findIndex(
    (_, at) => isPlain && !mapped.has(at) && body.every(({ row }) => kindOf(row[at])),
  );
  const kindIn = (row: Row) => kindOf(row[column ?? -1]);
  return {
    ofKind: (row: Row, key: LimitField): LimitField =>
      LIMIT_FIELDS.find((field) => field.key === key.replace('total', kindIn(row) ?? 'total'))?.key ?? key,
    namesKind: (row: Row) => kindIn(row) !== undefined,
  };
}

/** In the key of a line that stands in the columns of another currency. */
const FURTHER = '/';

/** Above headings that return for each currency it names them, as one merged cell for each. */
function currencyOfColumn(rows: readonly Row[], header: number, column: number): string | null {
  const group = rows[header - 1]?.slice(0, column + 1).findLast((cell) => cellText(cell));
  const own = currencyOfHeading(cellText(rows[header]?.[column]));
  return own ?? (parseImportCurrency(group) || null);
}

/** The columns that repeat the mapped ones: in further currencies, or for something else, such as another month. */
function repeatedColumns(rows: readonly Row[], mapping: Mapping) {
  const header = mapping.header ?? -1;
  const [above, direct] = [rows[header - 1], rows[header]].map((row) =>
    Array.from(row ?? [], normalizeImportText),
  );
  const names = combined(direct ?? [], above).map(plainHeading);
  const further = new Map<string, Map<LimitField, number>>();
  const others = new Set<string>();
  const amounts = mappedAmounts(mapping);
  for (const [column, name] of names.entries()) {
    const field = amounts.find(({ key }) => LIMIT_HEADER_LABELS[key]?.includes(name));
    const currency = currencyOfColumn(rows, header, column);
    if (!field || amounts.some(({ key }) => mapping[key] === column)) continue;
    const isOwn = amounts.some(({ key }) => currencyOfColumn(rows, header, mapping[key] ?? -1) === currency);
    const own = further.get(currency ?? '') ?? new Map<LimitField, number>();
    if (currency && !isOwn && !own.has(field.key)) further.set(currency, own.set(field.key, column));
    else if (rows.slice(header + 1).some((row) => parseImportMoney(row[column])))
      others.add(cellText(rows[header]?.[column]));
  }
  return { further, others: [...others] };
}

export function extractLimitLines(
  sheet: SheetData,
  mapping: Mapping,
  defaultCurrency: string,
  findBank: BankFinder,
) {
  assertDistinctColumns(mapping, 'Her alan için farklı bir Excel sütunu seçin.');
  const [most, amounts] = [LIMIT_IMPORT_MAX_LINES.value, mappedAmounts(mapping)];
  const headingOf = (key: LimitField) => cellText(sheet.rows[mapping.header ?? -1]?.[mapping[key] ?? -1]);
  const repeated = repeatedColumns(sheet.rows, mapping);
  const further = isMapped(mapping, 'currency') ? [] : repeated.further;
  const [stated, another] = new Set(
    amounts.flatMap(
      ({ key }) => currencyOfColumn(sheet.rows, mapping.header ?? -1, mapping[key] ?? -1) ?? [],
    ),
  );
  const ofColumns = another
    ? ''
    : (stated ?? currencyOfTitles(titlesOf(sheet, mapping.header)) ?? defaultCurrency);
  const inWholeLira = unitReader(sheet.rows);
  const { ofKind, namesKind } = kindReader(sheet, mapping);
  const states = (sheet.rows[mapping.header ?? -1] ?? []).flatMap((heading, column) =>
    STATE_HEADING.test(normalizeImportText(heading)) ? [column] : [],
  );
  const endedIn = (row: Row) => {
    const column = states.find((at) => ['void', 'done'].includes(rowState(row[at]) ?? ''));
    return column === undefined ? '' : cellText(row[column]);
  };
  const dayUnder = (heading: RegExp) => {
    const column = (sheet.rows[mapping.header ?? -1] ?? []).findIndex((cell) =>
      heading.test(normalizeImportText(cell)),
    );
    return (row: Row) => parseImportDate(row[column]);
  };
  const [lastDayIn, ownReportDay] = [dayUnder(TERM_HEADING), dayUnder(REPORT_HEADING)];
  const title = toTurkishLower(titlesOf(sheet, mapping.header).join(' '));
  const titleDay = parseImportDate(REPORT_TITLE.exec(title)?.[1] ?? null);
  const reportDayIn = (row: Row) => ownReportDay(row) || titleDay;
  let bankAbove = '';
  const lines: LimitLine[] = [];
  let totalsSkipped = 0;
  for (const { place, row, cell } of isMapped(mapping, 'bank') ? bodyRows(sheet, mapping) : []) {
    // A merged cell names the bank once for all of its kinds.
    const bank = cellText(cell('bank')) || (namesKind(row) ? bankAbove : '');
    bankAbove = bank;
    if (Object.keys(LIMIT_HEADER_LABELS).every((field) => !cellText(cell(field)))) continue;
    if (
      isRepeatedHeading(
        bank,
        amounts.map(({ key }) => cell(key)),
      )
    )
      continue;
    // "Kamu Bankaları" above its banks
    if (!findBank(bank) && row.filter((one) => cellText(one)).length === 1) continue;
    if (isSum(bank) || (!bank && row.some(namesTotal))) {
      totalsSkipped++;
      continue;
    }
    const currency = isMapped(mapping, 'currency') ? parseImportCurrency(cell('currency')) : ofColumns;
    const amountOf = (key: LimitField) =>
      isLiraFor(currency, headingOf(key)) ? null : inWholeLira(parseImportMoney(cell(key)), currency);
    const company = cellText(cell('company'));
    const values: LimitAmounts = Object.fromEntries(
      amounts.map(({ key }) => [`${ofKind(row, key)}Minor`, amountOf(key)]),
    );
    const unreadable = amounts
      .filter(({ key }) => cellText(cell(key)) && amountOf(key) === null)
      .map(({ label }) => label);
    const other = lines.find(
      (line) =>
        line.bank === bank &&
        line.company === company &&
        line.currency === currency &&
        !Object.keys(values).some((key) => key in line.values),
    );
    if (other) {
      Object.assign(other.values, values);
      other.unreadable.push(...unreadable);
      other.ended ||= endedIn(row);
      continue;
    }
    lines.push({
      ...place,
      bank,
      bankId: findBank(bank),
      company,
      currency,
      values,
      unreadable,
      ended: endedIn(row),
      lastDay: lastDayIn(row),
      reportDay: reportDayIn(row),
    });
    for (const [named, columns] of further) {
      const owned = Array.from(columns, ([key, column]) => [
        `${key}Minor`,
        inWholeLira(parseImportMoney(row[column]), named),
      ]);
      if (!owned.some(([, minor]) => minor)) continue;
      lines.push({
        ...place,
        key: `${place.key}${FURTHER}${named}`,
        bank,
        bankId: findBank(bank),
        company,
        currency: named,
        values: Object.fromEntries(owned),
        unreadable: [],
        ended: endedIn(row),
        lastDay: lastDayIn(row),
        reportDay: reportDayIn(row),
      });
    }
    assertLineCount(lines, most, `Bir yüklemede en fazla ${most} banka satırı olabilir.`);
  }
  return {
    lines,
    totalsSkipped,
    warnings: [
      ...ownTotalWarnings(
        sheet.rows,
        mapping.header ?? -1,
        amounts.map(({ key }) => mapping[key] ?? -1),
        lines.filter(({ key }) => !key.includes(FURTHER)),
      ),
      ...(repeated.others.length
        ? [
            `${repeated.others.map((heading) => `“${heading}”`).join(', ')} birden çok sütunun başlığı; her birinin yalnız bir sütunu okundu. Başka bir ayın ya da şirketin tutarıysa eşlemede doğru sütunu seçin.`,
          ]
        : []),
    ],
  };
}

const TERM_HEADING = /^(limit(in)? |son )?(vade|gecerlilik|bitis)(si)?( (tarihi|sonu|suresi))?$/;

/** A term in days is a number, too, as spreadsheets have their days. */
const LONG_AGO = '1990';

/** A limit that wasn't renewed is no room for loans any more, but what was drawn of it is still owed. */
export function pastLimits(lines: readonly LimitLine[], asOf: string): string[] {
  const past = lines.filter(({ lastDay }) => lastDay > LONG_AGO && lastDay < asOf);
  return past.length
    ? [
        `Dosyaya göre vadesi geçmiş limitler var: ${past.map(({ bank, lastDay }) => `${bank} (${formatDateTR(lastDay)})`).join(', ')}. Yenilenmedilerse kullanılabilir limitte sayılmamaları için limitlerini düzeltin.`,
      ]
    : [];
}

const REPORT_HEADING = /^(?:(?:limit|findeks|risk) )?rapor(?:u|unun)? tarihi$/;

const REPORT_TITLE = /rapor(?:u|unun)? tarihi\W*(\d[\d./-]+\d)/;

/** An old report that is saved as one of today would replace newer amounts, and nobody would be told of its age. */
export function otherReportDays(lines: readonly LimitLine[], asOf: string): string[] {
  const others = lines.filter(({ reportDay }) => reportDay !== '' && reportDay !== asOf);
  return others.length
    ? [
        `Dosyaya göre bu limitlerin rapor tarihi başka: ${others.map(({ bank, reportDay }) => `${bank} (${formatDateTR(reportDay)})`).join(', ')}. Hepsi ${formatDateTR(asOf)} tarihli rapor olarak kaydedilir; eşleme adımında rapor tarihini düzeltin, başka günün satırlarını çıkarıp ayrı yükleyin.`,
      ]
    : [];
}

const PARTS_OF_TOTAL = ['cash', 'noncash'] as const;

/**
 * What a newer list leaves out and disproves: a total can't stay as it was when its parts have moved, nor the parts when
 * the total has.
 */
export function outdatedAmounts(values: LimitAmounts, stored: LimitAmounts): LimitAmounts {
  const hasMoved = (column: Column) => values[column] !== undefined && values[column] !== stored[column];
  const now = { ...stored, ...values };
  const outdated = (['Limit', 'Risk'] as const).flatMap((measure): Column[] => {
    const total: Column = `total${measure}Minor`;
    const parts = PARTS_OF_TOTAL.map((part): Column => `${part}${measure}Minor`);
    if (now[total] === parts.reduce((sum, part) => sum + (now[part] ?? 0), 0)) return [];
    return [...(parts.some(hasMoved) ? [total] : []), ...(hasMoved(total) ? parts : [])];
  });
  return Object.fromEntries(
    outdated.filter((column) => values[column] === undefined).map((column) => [column, null]),
  );
}

const companyKey = (name: string) => normalizeHeader(name).replaceAll(' ', '');

export function limitLineErrors(
  { bankId, currency, company, values, unreadable, ended }: LimitLine,
  companyName: string,
): string[] {
  const problems = [
    ...problemsOf(
      [!bankId, CHOOSE_BANK],
      [!currency, 'Para birimi seçin.'],
      [ended !== '', `Dosyada durumu “${ended}”; limit geçerli değilse satırı çıkarın.`],
      [
        company !== '' && companyKey(company) !== companyKey(companyName),
        `Dosyadaki şirket "${company}"; seçilen şirket "${companyName}".`,
      ],
    ),
    ...unreadable.map((label) => `${label} geçerli bir tutar olmalı (en fazla iki ondalık).`),
  ];
  const isBare = Object.values(values).every((value) => value === null);
  return isBare && !problems.length ? ['Satırda hiçbir limit veya risk tutarı yok.'] : problems;
}

/**
 * A newer report renews a record whose amounts haven't moved: its age is watched too. An older one changes amounts only
 * where the user wants it to.
 */
export function limitAction(
  { values }: LimitLine,
  stored: (LimitAmounts & { reportDate: string }) | undefined,
  asOf: string,
  takesOlder: boolean,
): LimitAction {
  if (!stored) return 'new';
  const differs = LIMIT_FIELDS.some(({ key }) => {
    const value = values[`${key}Minor`];
    return value !== undefined && value !== stored[`${key}Minor`];
  });
  if (asOf > stored.reportDate) return 'update';
  if (!differs) return 'same';
  return asOf === stored.reportDate || takesOlder ? 'update' : 'older';
}
