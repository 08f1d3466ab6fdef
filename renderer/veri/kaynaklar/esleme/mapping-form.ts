// A mapping as its form holds it: one text for each choice, the empty one for "not mapped".
import type { Discovery } from '#shared/contracts/kaynak/kesif.ts';
import type { SideValues, SourceMapping, SourceMappingInput } from '#shared/kaynak/mapping/schema.ts';
import { suggestFields } from '#shared/kaynak/mapping/suggestions.ts';
import type { TableName } from '#shared/kaynak/sql/whitelist.ts';

/**
 * The keys double as the column names of the mapping's lines and as the fields asked of
 * suggestFields, so renaming one here breaks both the proposal and the saved mapping. The order is
 * the one on screen.
 */
export const LINE_FIELDS = [
  ['date', 'Tarih'],
  ['voucherNo', 'Fiş no'],
  ['accountCode', 'Hesap kodu'],
  ['debit', 'Borç'],
  ['credit', 'Alacak'],
  ['amount', 'Tek tutar'],
  ['side', 'Borç / alacak yönü'],
  ['description', 'Açıklama'],
  ['voucherType', 'Fiş türü'],
  ['documentNo', 'Belge no'],
] as const;

/**
 * An absent key and an empty text mean the same; code that reads a choice has to accept both.
 */
export type Choices = Readonly<Record<string, string | undefined>>;
export type MappingPart = 'lines' | 'header' | 'accounts' | 'filter' | 'customers' | 'moves';
/**
 * The header switch is held apart from the header's choices, so turning it off and on again loses
 * none of them.
 */
export type MappingForm = Record<MappingPart, Choices> & { useHeader: boolean };

const EMPTY_FORM: MappingForm = {
  lines: {},
  useHeader: false,
  header: {},
  accounts: {},
  filter: {},
  customers: {},
  moves: {},
};

/** No name that a mapping may hold has a dot. */
export const tableKey = ({ schema, table }: TableName): string => `${schema}.${table}`;

/**
 * Undoes tableKey by splitting at the first dot: "muh.B" gives schema "muh" and table "B". An
 * empty schema becomes "dbo", and an absent key gives "dbo" with an empty table name.
 */
function splitKey(key = ''): TableName {
  const [schema = '', ...rest] = key.split('.');
  return { schema: schema || 'dbo', table: rest.join('.') };
}

/**
 * The table key and the columns share one flat record, so no column field may be called "table":
 * it would overwrite the key. Null columns turn into empty texts, and a missing part into no
 * choices.
 */
function choicesOf(part: (TableName & { columns: Record<string, string | null> }) | null): Choices {
  if (!part) return {};
  return {
    table: tableKey(part),
    ...Object.fromEntries(Object.entries(part.columns).map(([field, name]) => [field, name ?? ''])),
  };
}

/**
 * Joined with a comma so that list can split them again: ['B', '1'] is shown as "B, 1". Without
 * side values both texts are undefined.
 */
const sideTexts = (values?: SideValues | null) => ({
  sideDebit: values?.debit.join(', '),
  sideCredit: values?.credit.join(', '),
});

/**
 * The counterpart of buildMapping; a field added to one needs its place in the other, or it is
 * lost when a stored mapping is opened and saved again.
 */
export const stateFromMapping = ({
  lines,
  accounts,
  filter,
  customers,
  customerMoves,
}: SourceMapping): MappingForm => ({
  lines: {
    ...choicesOf(lines),
    ...sideTexts(lines.sideValues),
    opening: lines.openingValues.join(', '),
    closing: lines.closingValues.join(', '),
  },
  useHeader: lines.header !== null,
  header: { ...choicesOf(lines.header), lineKey: lines.header?.lineKey, headerKey: lines.header?.headerKey },
  accounts: choicesOf(accounts),
  filter: filter ?? {},
  customers: choicesOf(customers),
  moves: { ...choicesOf(customerMoves), ...sideTexts(customerMoves?.sideValues) },
});

/** Opening and closing values are never proposed: only the user knows those that his program uses. */
export function proposedForm({ tables, suggestions }: Discovery): MappingForm {
  // Takes the first suggestion for each role and looks it up among the discovered tables. With no
  // suggestion, or one that isn't among them, the table stays undefined.
  const [lineTable, chart] = [suggestions.lines[0], suggestions.accounts[0]].map(
    (best) => best && tables.find((table) => tableKey(table) === tableKey(best)),
  );
  const found = suggestFields(
    lineTable,
    LINE_FIELDS.map(([field]) => field),
  );
  const {
    accountCode: code,
    accountName: name,
    level,
  } = suggestFields(chart, ['accountCode', 'accountName', 'level']);
  // If both a debit and a credit column were found, the single amount and its side are emptied, as
  // the form would otherwise show choices that buildMapping ignores. Header, filter, customers and
  // movements start empty.
  return {
    ...EMPTY_FORM,
    lines: {
      table: lineTable && tableKey(lineTable),
      ...found,
      ...(found.debit && found.credit && { amount: '', side: '' }),
    },
    accounts: { table: chart && tableKey(chart), code, name, level },
  };
}

/**
 * Trims each value and drops the empty ones, because flatMap flattens [] to nothing: " B, ,1,"
 * gives ['B', '1'], and an empty text gives [].
 */
const list = (text = '') => text.split(',').flatMap((value) => value.trim() || []);
const orNone = (choice: string | undefined) => choice || null;

/** A pair of columns goes before one amount with its side. */
function amountsOf({ debit, credit, amount, side, sideDebit, sideCredit }: Choices) {
  // One column of the pair isn't enough: with debit chosen and credit empty this is true, and
  // amount and side are kept.
  const single = !(debit && credit);
  const values = { debit: list(sideDebit), credit: list(sideCredit) };
  // Side values need a chosen amount, a chosen side and at least one value for both debit and
  // credit; if one of these is missing, the result is null and not a half-filled pair.
  return {
    columns: {
      debit: orNone(debit),
      credit: orNone(credit),
      amount: single ? orNone(amount) : null,
      side: single ? orNone(side) : null,
    },
    sideValues: single && amount && side && values.debit.length && values.credit.length ? values : null,
  };
}

/**
 * Used for the lines and for the header alike, so a date may be mapped in either table or in both.
 */
const voucherColumns = ({ date, voucherNo, voucherType }: Choices) => ({
  date: orNone(date),
  voucherNo: orNone(voucherNo),
  voucherType: orNone(voucherType),
});
const textColumns = ({ description, documentNo }: Choices) => ({
  description: orNone(description),
  documentNo: orNone(documentNo),
});

/**
 * Optional parts become null when their table isn't chosen, and the header also when its switch is
 * off, even if choices remain in the form. Within a part, optional columns become null, while
 * required ones fall back to an empty text.
 */
export function buildMapping({
  lines,
  useHeader,
  header,
  accounts,
  filter,
  customers,
  moves,
}: MappingForm): SourceMappingInput {
  // Lines and customer movements go through the same rule for amounts, so a change to it affects
  // both.
  const [lineAmounts, moveAmounts] = [amountsOf(lines), amountsOf(moves)];
  return {
    lines: {
      ...splitKey(lines.table),
      columns: {
        ...voucherColumns(lines),
        accountCode: lines.accountCode ?? '',
        ...lineAmounts.columns,
        ...textColumns(lines),
      },
      sideValues: lineAmounts.sideValues,
      header:
        useHeader && header.table
          ? {
              ...splitKey(header.table),
              lineKey: header.lineKey ?? '',
              headerKey: header.headerKey ?? '',
              columns: voucherColumns(header),
            }
          : null,
      openingValues: list(lines.opening),
      closingValues: list(lines.closing),
    },
    accounts: accounts.table
      ? {
          ...splitKey(accounts.table),
          columns: { code: accounts.code ?? '', name: accounts.name ?? '', level: orNone(accounts.level) },
        }
      : null,
    filter:
      filter.column && filter.value
        ? { column: filter.column, value: filter.value, on: filter.on === 'baslik' ? 'baslik' : 'satir' }
        : null,
    customers: customers.table
      ? {
          ...splitKey(customers.table),
          columns: {
            code: customers.code ?? '',
            title: customers.title ?? '',
            taxNo: orNone(customers.taxNo),
          },
        }
      : null,
    customerMoves: moves.table
      ? {
          ...splitKey(moves.table),
          columns: {
            customerCode: moves.customerCode ?? '',
            date: moves.date ?? '',
            ...moveAmounts.columns,
            ...textColumns(moves),
          },
          sideValues: moveAmounts.sideValues,
        }
      : null,
  };
}
