// Every query has the same aliases, whatever its table looks like.
import { isSensitiveColumn } from '../catalogue.ts';
import { firmNumbers } from '../kunye/firm-numbers.ts';
import { UnsafeSqlError } from '../sql/errors.ts';
import { NOLOCK, quoteIdent } from '../sql/quoting.ts';
import { type SqlRow, textOf } from '../sql/task.ts';
import type { FirmaKarti } from './dosya-ozeti.ts';
import { type BordroPlani, isPersonalColumn, type KartPlani, type TableName } from './plan.ts';

const from = ({ schema, table }: TableName) => `FROM ${quoteIdent(schema)}.${quoteIdent(table)} ${NOLOCK}`;

/**
 * Throws instead of leaving the column out, so one refused column stops the whole query from being
 * built. The default check is the narrower one: isPersonalColumn would also refuse the tax and
 * identity numbers that a firm card is read for.
 */
function quoted(column: string, isRefused = isSensitiveColumn): string {
  if (isRefused(column))
    throw new UnsafeSqlError('Şifre, kullanıcı adı ve kimlik numarası sütunları okunmaz.');
  return quoteIdent(column);
}

/**
 * Style 23 writes yyyy-mm-dd, ten characters, so the year is always the first four.
 */
const isoDate = (value: string) => `CONVERT(nvarchar(10), ${value}, 23)`;

type Selected = [alias: string, column: string | null, width: number | 'date'];

function firstRows(table: TableName, list: Selected[], isRefused?: (column: string) => boolean): string {
  const cells = list.map(([alias, column, width]) => {
    if (!column) return `CAST(NULL AS nvarchar(1)) AS ${alias}`;
    const name = quoted(column, isRefused);
    return `${width === 'date' ? isoDate(name) : `CAST(${name} AS nvarchar(${width}))`} AS ${alias}`;
  });
  return `SELECT TOP (@limit) ${cells.join(', ')} ${from(table)}`;
}

export const buildZirveKartQuery = (card: KartPlani): string =>
  firstRows(card, [
    ['ad', card.name, 400],
    ['vkn', card.taxNo, 40],
    ['tckn', card.identityNo, 40],
    ['kod', card.code, 60],
    ['vd', card.taxOffice, 120],
  ]);

const COUNT = 'SELECT CAST(COUNT_BIG(*) AS nvarchar(30)) AS n';

export const buildCountQuery = (table: TableName): string => `${COUNT} ${from(table)}`;

/**
 * The smallest and largest dates are found in the column's own type and only then turned into
 * text. An empty table gives the count 0 and NULL for both dates.
 */
export function buildZirveYilQuery(lines: TableName & { date: string }): string {
  const date = quoted(lines.date);
  return `${COUNT}, ${isoDate(`MIN(${date})`)} AS ilk, ${isoDate(`MAX(${date})`)} AS son ${from(lines)}`;
}

export const buildZirveBordroQuery = (plan: BordroPlani): string =>
  firstRows(
    plan,
    [
      ['kod', plan.code, 60],
      ['ad', plan.name, 200],
      ['soyad', plan.surname, 200],
      ['dogum', plan.birthDate, 'date'],
      ['giris', plan.hireDate, 'date'],
      ['cikis', plan.exitDate, 'date'],
      ['engelli', plan.disabled, 20],
    ],
    isPersonalColumn,
  );

/**
 * Blank text counts as missing, so a padded empty column never becomes a title or a number.
 */
export const cellOf = (row: SqlRow | undefined, alias: string): string | null =>
  textOf(row?.[alias])?.trim() || null;

export function kartSatirlari(rows: readonly SqlRow[]): FirmaKarti[] {
  const cards = new Map<string, FirmaKarti>();
  for (const row of rows) {
    const ad = cellOf(row, 'ad');
    // Of a sole trader the program may hold the identity number alone.
    const vkn = firmNumbers(ad, [cellOf(row, 'vkn'), cellOf(row, 'tckn')])[0]?.deger ?? null;
    const key = `${vkn ?? ''}|${ad?.toLocaleLowerCase('tr') ?? ''}`;
    if ((ad || vkn) && !cards.has(key))
      cards.set(key, { ad, vkn, kod: cellOf(row, 'kod'), vergiDairesi: cellOf(row, 'vd') });
  }
  return [...cards.values()];
}
