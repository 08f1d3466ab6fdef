// The statements that read a mapped database. Every value comes back as text, under the same names for every program.
import type { SideValues, SourceMapping } from '../mapping/schema.ts';
import { MappingIdentifierError } from './errors.ts';
import type { SqlValue } from './task.ts';
import { type AliasedTable, aliased, checkTable, type TableName, type Whitelist } from './whitelist.ts';

type Params = Record<string, SqlValue>;

export interface BuiltQuery {
  sql: string;
  params: Params;
}

/**
 * Both ends are whole days and both are included.
 */
export interface DateRange {
  /** Without it, everything up to the end is read. */
  periodStart?: string | null;
  periodEnd: string;
}

/**
 * Row numbers start at 1, so these bounds select nothing until real ones replace them. With pages
 * of 500 the first would be 0 and 500, for rows 1 to 500, and the next 500 and 1000.
 */
const FIRST_PAGE = { pageFrom: 0, pageTo: 0 };
const PAGE = 'FROM q WHERE rn > @pageFrom AND rn <= @pageTo ORDER BY rn';

const exact = (amount: string) => `CAST(${amount} AS decimal(28,4))`;
/** A float would print six digits and an exponent. */
export const amountText = (amount: string): string => `CONVERT(varchar(40), ${exact(amount)})`;
const dayText = (date: string) => `CONVERT(char(10), ${date}, 23)`;
/**
 * A longer value is cut to the length without an error. A null column becomes a typed NULL, so the
 * result keeps its column whatever is mapped.
 */
const text = (column: string | null, length: number) => `CAST(${column ?? 'NULL'} AS nvarchar(${length}))`;
const trimmed = (column: string, length: number) => `LTRIM(RTRIM(${text(column, length)}))`;
/**
 * Null stays null here, unlike in text: callers then leave the column out of the row order and put
 * a typed NULL in the select list.
 */
const optional = (column: string | null, length: number) => column && text(column, length);

/** By all that is mapped, so that no two different rows can swap pages. The server refuses a constant here. */
const rowNumber = (...order: (string | null)[]) =>
  `ROW_NUMBER() OVER (ORDER BY ${[...new Set(order.filter(Boolean))].join(', ')}) AS rn`;

interface AmountColumns {
  columns: Record<'debit' | 'credit' | 'amount' | 'side', string | null>;
  sideValues: SideValues | null;
}

/**
 * Brings two layouts to one debit and one credit expression. Separate debit and credit columns
 * win; otherwise one amount is split by its side column. Null means that neither layout is fully
 * mapped, and the callers turn that into a MappingIdentifierError. The prefix begins the names of
 * the side parameters.
 */
function amountsOf(table: AliasedTable, { columns, sideValues }: AmountColumns, prefix: string) {
  const { debit, credit, amount, side } = columns;
  const params: Params = {};
  const orZero = (name: string) => `ISNULL(${table.of(name)}, 0)`;
  if (debit && credit) return { debit: orZero(debit), credit: orZero(credit), params, textOf: amountText };
  if (!amount || !side || !sideValues) return null;
  const isOn = (name: string, values: readonly string[]) => {
    for (const [index, value] of values.entries()) params[`${prefix}${name}${index}`] = value;
    const list = values.map((_, index) => `@${prefix}${name}${index}`).join(', ');
    return `${text(table.of(side), 20)} IN (${list})`;
  };
  const [isDebit, isCredit] = [isOn('Debit', sideValues.debit), isOn('Credit', sideValues.credit)];
  // A row of 150 on the credit side gives debit 0 and credit 150.
  const amountIf = (condition: string) => `CASE WHEN ${condition} THEN ${orZero(amount)} ELSE 0 END`;
  return {
    debit: amountIf(isDebit),
    credit: amountIf(isCredit),
    params,
    /** An amount whose side has neither value is no 0 but unreadable. */
    textOf: (value: string) =>
      `CASE WHEN ${isDebit} OR ${isCredit} OR ${orZero(amount)} = 0 THEN ${amountText(value)} ELSE '?' END`,
  };
}

/** The date is compared without its time of day, or the period's last day would end at midnight. */
function within(date: string, { periodStart, periodEnd }: DateRange) {
  return {
    where: [
      ...(periodStart ? [`${date} >= CAST(@periodStart AS date)`] : []),
      `${date} <= CAST(@periodEnd AS date)`,
    ],
    params: { ...(periodStart && { periodStart }), periodEnd },
  };
}

/** A table's text that names the row's firm. */
const firmIn = (table: AliasedTable, name: string) => trimmed(table.of(name), 100);

/** Firms that share a database share its other tables too, which then tell them apart by a column of the same name. */
function firmBeside({ filter }: SourceMapping, whitelist: Whitelist, name: TableName, table: AliasedTable) {
  // Null means no restriction: either the mapping has no firm filter, or this table lacks the
  // filter's column. The caller adds the condition itself and must send the firm parameter with
  // it.
  const isShared = filter && checkTable(whitelist, name.schema, name.table).has(filter.column);
  return isShared ? { firm: firmIn(table, filter.column), params: { firm: filter.value } } : null;
}

/**
 * Collects the expressions, source and conditions that the lines, repeated lines and fingerprint
 * queries share, so that all three speak of the same rows. Throws when the date, the amounts or
 * the header needed by the firm filter are not mapped.
 */
export function linesParts({ lines, filter }: SourceMapping, whitelist: Whitelist, range: DateRange) {
  const { columns, header } = lines;
  const table = aliased(whitelist, lines, 'l');
  // The header's mapping and its aliased table become one object, so head offers both the key
  // names and the functions that qualify a column.
  const head = header && { ...header, ...aliased(whitelist, header, 'h') };
  // The line's own column wins; the header's serves only where the line has none mapped.
  const either = (field: 'date' | 'voucherNo' | 'voucherType') =>
    table.mapped(columns[field]) ?? head?.mapped(head.columns[field]) ?? null;
  const [dateColumn, voucherNo, amounts] = [
    either('date'),
    either('voucherNo'),
    amountsOf(table, lines, 'line'),
  ];
  if (!dateColumn) throw new MappingIdentifierError('Fiş satırında tarih sütunu eşlenmedi.');
  if (!amounts) throw new MappingIdentifierError('Fiş satırında borç / alacak sütunları eşlenmedi.');
  const date = `CAST(${dateColumn} AS date)`;
  const bounds = within(date, range);
  // This is the array inside bounds, and the firm condition below is pushed onto it before it is
  // joined.
  const { where } = bounds;
  const whereParams: Params = { ...bounds.params };
  if (filter) {
    // The filter's column sits either on the line or on the header, and without a mapped header
    // the second case can't be expressed.
    const filtered = filter.on === 'satir' ? table : head;
    if (!filtered)
      throw new MappingIdentifierError('Firma süzgeci fiş başlığında, ama başlık tablosu eşlenmedi.');
    where.push(`${firmIn(filtered, filter.column)} = @firm`);
    whereParams.firm = filter.value;
  }
  // The inner join drops a line that has no header and repeats a line that meets several. The
  // result keeps whereParams apart from params, because a query that names no amount has no use
  // for the side values.
  return {
    date,
    voucherNo: optional(voucherNo, 60),
    accountCode: trimmed(table.of(columns.accountCode), 60),
    ...amounts,
    voucherType: optional(either('voucherType'), 100),
    description: optional(table.mapped(columns.description), 200),
    documentNo: optional(table.mapped(columns.documentNo), 60),
    from: head
      ? `${table.from} JOIN ${head.from} ON ${head.of(head.headerKey)} = ${table.of(head.lineKey)}`
      : table.from,
    where: where.join(' AND '),
    whereParams,
    params: { ...whereParams, ...amounts.params },
    headerKey: head ? head.of(head.headerKey) : null,
  };
}

export function buildLinesQuery(mapping: SourceMapping, whitelist: Whitelist, range: DateRange): BuiltQuery {
  const {
    date,
    voucherNo,
    accountCode,
    debit,
    credit,
    textOf,
    voucherType,
    description,
    documentNo,
    from,
    where,
    params,
  } = linesParts(mapping, whitelist, range);
  // Rows are ordered by the date and the numeric amounts, not by their text, so 9 comes before 10.
  // Columns that aren't mapped are null here and fall out of the order, yet still appear as typed
  // NULLs in the result.
  const sql = `WITH q AS (
  SELECT ${dayText(date)} AS d, ${voucherNo ?? text(null, 60)} AS v, ${accountCode} AS a,
    ${textOf(debit)} AS dr, ${textOf(credit)} AS cr, ${voucherType ?? text(null, 100)} AS t,
    ${description ?? text(null, 200)} AS x, ${documentNo ?? text(null, 60)} AS b,
    ${rowNumber(date, voucherNo, accountCode, debit, credit, voucherType, description, documentNo)}
  FROM ${from}
  WHERE ${where}
)
SELECT d, v, a, dr, cr, t, x, b ${PAGE}`;
  return { sql, params: { ...params, ...FIRST_PAGE } };
}

/** How many lines meet several headers, each of which would count them again. */
export function buildRepeatedLinesQuery(
  mapping: SourceMapping,
  whitelist: Whitelist,
  range: DateRange,
): BuiltQuery | null {
  const { header } = mapping.lines;
  const { from, where, whereParams: params, headerKey } = linesParts(mapping, whitelist, range);
  // Without a header there is no join that could repeat a line, so there is nothing to ask.
  if (!header || !headerKey) return null;
  const all = aliased(whitelist, header, 'r');
  const key = all.of(header.headerKey);
  // Repeated keys are sought in the whole header table, whatever the period or firm. The join has
  // already repeated the lines, so one that meets two headers adds 2 to the count if both rows
  // pass the conditions.
  const sql = `SELECT COUNT(*) AS lineCount
FROM ${from}
WHERE ${where} AND ${headerKey} IN (SELECT ${key} FROM ${all.from} GROUP BY ${key} HAVING COUNT(*) > 1)`;
  return { sql, params };
}

export function buildFingerprintQuery(
  mapping: SourceMapping,
  whitelist: Whitelist,
  periodEnd: string,
): BuiltQuery {
  // No start is given, so the fingerprint covers everything up to periodEnd.
  const { date, voucherNo, debit, credit, from, where, params } = linesParts(mapping, whitelist, {
    periodEnd,
  });
  // The sums take the bare amounts instead of textOf, whose '?' could not be added up. With no
  // matching line the counts are 0, while the last date and both sums are NULL. Lines without a
  // voucher number don't count towards voucherCount.
  const sql = `SELECT COUNT(*) AS lineCount,
  ${voucherNo ? `COUNT(DISTINCT ${voucherNo})` : '0'} AS voucherCount,
  ${dayText(`MAX(${date})`)} AS lastDate,
  CONVERT(varchar(40), SUM(${exact(debit)})) AS debitSum,
  CONVERT(varchar(40), SUM(${exact(credit)})) AS creditSum
FROM ${from}
WHERE ${where}`;
  return { sql, params };
}

export function buildAccountsQuery(
  mapping: SourceMapping,
  whitelist: Whitelist,
  limit: number,
): BuiltQuery | null {
  const { accounts } = mapping;
  if (!accounts) return null;
  const table = aliased(whitelist, accounts, 'a');
  const { from, of, mapped } = table;
  const own = firmBeside(mapping, whitelist, accounts, table);
  const { code, name, level } = accounts.columns;
  const sql = `SELECT TOP (@limit) ${trimmed(of(code), 60)} AS c,
  ${text(of(name), 200)} AS n, CAST(${mapped(level) ?? 'NULL'} AS int) AS lv
FROM ${from}`;
  // Without a firm column to go by, accounts are read unfiltered.
  if (!own) return { sql, params: { limit } };
  // An account without a firm is everyone's.
  return { sql: `${sql}\nWHERE ISNULL(${own.firm}, N'') IN (N'', @firm)`, params: { limit, ...own.params } };
}

export function buildCustomerMovesQuery(
  mapping: SourceMapping,
  whitelist: Whitelist,
  range: DateRange,
): BuiltQuery | null {
  const { customerMoves } = mapping;
  if (!customerMoves) return null;
  const { columns } = customerMoves;
  const table = aliased(whitelist, customerMoves, 'm');
  const amounts = amountsOf(table, customerMoves, 'move');
  if (!amounts) throw new MappingIdentifierError('Cari harekette borç / alacak sütunları eşlenmedi.');
  const { debit, credit } = amounts;
  const date = `CAST(${table.of(columns.date)} AS date)`;
  const code = trimmed(table.of(columns.customerCode), 60);
  const description = optional(table.mapped(columns.description), 200);
  const documentNo = optional(table.mapped(columns.documentNo), 60);
  const { where, params } = within(date, range);
  const own = firmBeside(mapping, whitelist, customerMoves, table);
  // Stricter than for accounts: a move whose firm is NULL equals no firm and is left out.
  if (own) where.push(`${own.firm} = @firm`);
  const sql = `WITH q AS (
  SELECT ${code} AS k, ${dayText(date)} AS d, ${amountText(debit)} AS dr, ${amountText(credit)} AS cr,
    ${description ?? text(null, 200)} AS x, ${documentNo ?? text(null, 60)} AS b,
    ${rowNumber(date, code, documentNo, debit, credit, description)}
  FROM ${table.from}
  WHERE ${where.join(' AND ')}
)
SELECT k, d, dr, cr, x, b ${PAGE}`;
  return { sql, params: { ...params, ...own?.params, ...amounts.params, ...FIRST_PAGE } };
}

export function buildPreviewQuery(whitelist: Whitelist, name: TableName, limit: number): BuiltQuery {
  const { from, of } = aliased(whitelist, name, 't');
  const columns = [...checkTable(whitelist, name.schema, name.table)];
  // An empty select list would be a syntax error on the server, so it is refused here with a
  // message for the user.
  if (!columns.length) throw new MappingIdentifierError('Bu tablonun gösterilebilecek sütunu yok.');
  return { sql: `SELECT TOP (@limit) ${columns.map(of).join(', ')} FROM ${from}`, params: { limit } };
}
