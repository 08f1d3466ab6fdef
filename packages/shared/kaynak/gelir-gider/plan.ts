/*
 * Chooses, from a database's catalogue, the tables and columns to read as the income book, the
 * expense book and the journal. A book table gets a plan only when its required columns are all
 * mapped; the queries are later built from that plan. A null with a sentence in eksikler means
 * that the table is there but can't be read, a null without one that it wasn't found.
 */
import { type CatalogueTable, katla } from '../catalogue.ts';
import { type BookSide, ISLETME_DEFTERI_TABLOLARI, SIDE_NAMES, type TableCandidate } from './tables.ts';

export interface TableName {
  schema: string;
  table: string;
}

/** A book table with its columns by their roles; it has a month or a date column, or both. */
export interface GelirGiderTabloPlani extends TableName {
  net: string;
  vat: string;
  total: string;
  month: string | null;
  date: string | null;
  rate: string | null;
  withholding: string | null;
  code: string | null;
  approval: string | null;
  type: string | null;
  rowEstimate: number | null;
}

export interface GelirGiderOkumaPlani extends Record<BookSide, GelirGiderTabloPlani | null> {
  yevmiye: TableName | null;
  /** Sentences about tables that are there but can't be read. */
  eksikler: string[];
}

/**
 * Both names go through katla, so spellings that it makes equal match. The first match in
 * catalogue order wins, whatever its schema.
 */
const tableNamed = (tables: readonly CatalogueTable[], name: string) =>
  tables.find(({ table }) => katla(table) === katla(name));

export function gelirGiderPlanla(tables: readonly CatalogueTable[]): GelirGiderOkumaPlani {
  const { gelir, gider, yevmiye } = ISLETME_DEFTERI_TABLOLARI.value;
  const journal = tableNamed(tables, yevmiye);
  // Both tabloPlanla calls add to this one array, income before expense, and the plan returns it.
  const eksikler: string[] = [];
  return {
    gelir: tabloPlanla(tables, 'gelir', gelir, eksikler),
    gider: tabloPlanla(tables, 'gider', gider, eksikler),
    yevmiye: journal ? { schema: journal.schema, table: journal.table } : null,
    eksikler,
  };
}

function tabloPlanla(
  tables: readonly CatalogueTable[],
  side: BookSide,
  candidate: TableCandidate,
  eksikler: string[],
): GelirGiderTabloPlani | null {
  const found = tableNamed(tables, candidate.table);
  if (!found) return null;
  const { schema, table, rowEstimate, columns } = found;
  // The order of the candidate names decides, not that of the table's columns: for candidates A, B
  // and a table with B, A the result is A. It is the catalogue's own spelling, which the queries
  // then quote.
  const column = (role: Exclude<keyof TableCandidate, 'table'>) =>
    candidate[role].flatMap((name) => columns.filter((one) => katla(one) === katla(name)))[0] ?? null;
  const [net, vat, total] = [column('net'), column('vat'), column('total')];
  const [month, date] = [column('month'), column('date')];
  // Only these roles are required. The other columns may be null, which leaves out the matching
  // field, check or distribution.
  if (net && vat && total && (month || date))
    return {
      schema,
      table,
      rowEstimate,
      net,
      vat,
      total,
      month,
      date,
      rate: column('rate'),
      withholding: column('withholding'),
      code: column('code'),
      approval: column('approval'),
      type: column('type'),
    };
  const lacking = [
    !net && 'KDV hariç tutar',
    !vat && 'KDV tutarı',
    !total && 'toplam',
    !month && !date && 'ay ya da işlem tarihi',
  ].filter(Boolean);
  eksikler.push(
    `${SIDE_NAMES[side]} tablosu (${table}) bulundu ama şu sütunlar eşlenemedi: ${lacking.join(', ')}. Bu tablo okunmadı.`,
  );
  return null;
}
