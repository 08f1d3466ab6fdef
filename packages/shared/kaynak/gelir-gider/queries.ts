// The server adds the records up: only totals and counts leave it, every value as text, amounts in whole kuruş.
import { defined } from '../../money/defined.ts';
import { NOLOCK, quoteIdent } from '../sql/quoting.ts';
import type { ReadStep } from '../sql/task.ts';
import type { GelirGiderOkumaPlani, GelirGiderTabloPlani, TableName } from './plan.ts';
import { stepId } from './reading.ts';
import { BOOK_SIDES, type BookSide, SIDE_NAMES } from './tables.ts';

export const GELIR_GIDER_GRUP_SINIRI = defined(
  50,
  'Bir defterde birkaç KDV oranı ve kayıt türü bulunur; en çok kullanılan 50 tanesi dağılımı göstermeye yeter.',
  '2026-10-18',
);

export const GELIR_GIDER_YUVARLAMA_TOLERANSI_KURUS = defined(
  2,
  'Tutar ve KDV ayrı ayrı kuruşa yuvarlanır; iki kuruşa kadar fark hata sayılmaz.',
  '2026-10-18',
);

/** The months of more than thirty years. */
const MONTH_GROUP_CAP = 400;
const COUNT = 'COUNT_BIG(*)';

const from = ({ schema, table }: TableName) => `FROM ${quoteIdent(schema)}.${quoteIdent(table)} ${NOLOCK}`;

/** Without an expression the alias stays empty, so that every table gives the same fields. */
const asText = (expression: string | null, alias: string, width = 30) =>
  `CAST(${expression ?? 'NULL'} AS nvarchar(${expression ? width : 1})) AS ${alias}`;

/** Through a decimal, since a floating-point 1.005 times 100 would round down. */
const kurus = (column: string) =>
  `CAST(ROUND(CAST(${quoteIdent(column)} AS decimal(28,6)) * 100, 0) AS bigint)`;
/**
 * A missing amount counts as 0; otherwise a NULL would make a whole comparison in the checks
 * unknown and the record would go uncounted. Rounding is per record: 1.005 becomes 100.5, then 101
 * kuruş.
 */
const amount = (column: string) => `ISNULL(${kurus(column)}, 0)`;
const sum = (column: string, alias: string) => asText(`SUM(${amount(column)})`, alias);

/**
 * A written month from 1 to 12 wins and the date is the fallback: month 0 with a date in March
 * gives 3. A NULL month fails the BETWEEN and takes the same path. Without a date column the
 * fallback is NULL, and the record counts as having no month.
 */
function ayIfadesi({ month, date }: GelirGiderTabloPlani): string {
  const ofDate = date ? `MONTH(${quoteIdent(date)})` : 'NULL';
  if (!month) return ofDate;
  const written = quoteIdent(month);
  return `CASE WHEN ${written} BETWEEN 1 AND 12 THEN CAST(${written} AS int) ELSE ${ofDate} END`;
}

function buildGelirGiderAylikQuery(plan: GelirGiderTabloPlani): string {
  // Null without a date column: the year field is then sent empty and the grouping is by month
  // alone.
  const year = plan.date && `YEAR(${quoteIdent(plan.date)})`;
  // The same text must stand in the SELECT and in the GROUP BY, as SQL Server accepts a selected
  // expression outside an aggregate only when it matches a grouping one.
  const month = ayIfadesi(plan);
  // Withholding is summed without turning NULL into 0: a group in which no record has an amount
  // stays NULL, which the reading keeps apart from a total of zero.
  const fields = [
    asText(year, 'yil', 8),
    asText(month, 'ay', 4),
    asText(COUNT, 'n'),
    sum(plan.net, 'net'),
    sum(plan.vat, 'kdv'),
    sum(plan.total, 'toplam'),
    asText(plan.withholding && `SUM(${kurus(plan.withholding)})`, 'stopaj'),
  ];
  return `SELECT ${fields.join(', ')} ${from(plan)} GROUP BY ${year ? `${year}, ${month}` : month}`;
}

/**
 * One row for the whole table, without a filter on the year. On an empty table the count is 0 but
 * the sums are NULL; the reading turns them into 0 where the column is a required one.
 */
function buildGelirGiderKontrolQuery(plan: GelirGiderTabloPlani): string {
  const [net, vat, total] = [plan.net, plan.vat, plan.total].map(amount);
  // A null condition stands for a column that the table lacks and gives NULL rather than 0, so
  // that a check that wasn't made doesn't look like one that found nothing.
  const counter = (condition: string | null, alias: string) =>
    asText(condition && `SUM(CASE WHEN ${condition} THEN 1 ELSE 0 END)`, alias);
  // Spaces alone don't count as filled, nor does NULL, since its comparison is unknown and falls
  // to the ELSE.
  const filled = (column: string | null) =>
    column && `LTRIM(RTRIM(CAST(${quoteIdent(column)} AS nvarchar(40)))) <> ''`;
  // The amounts are already in kuruş: a net of 10000 at rate 20 is due 2000, so a VAT of 2002
  // passes and 2003 is counted. An empty rate is taken as 0, so any VAT beyond the tolerance is
  // counted too.
  const dueVat =
    plan.rate &&
    `CAST(ROUND(${net} * ISNULL(CAST(${quoteIdent(plan.rate)} AS float), 0) / 100.0, 0) AS bigint)`;
  const fields = [
    asText(COUNT, 'n'),
    counter(`ABS(${total} - ${net} - ${vat}) > @tolerans`, 'tutarsiz'),
    counter(dueVat && `ABS(${vat} - ${dueVat}) > @tolerans`, 'oran_uyumsuz'),
    counter(`${net} < 0`, 'negatif'),
    counter(`(${ayIfadesi(plan)}) IS NULL`, 'aysiz'),
    counter(filled(plan.approval), 'onay'),
    counter(filled(plan.type), 'tip'),
  ];
  return `SELECT ${fields.join(', ')} ${from(plan)}`;
}

/**
 * Keeps the groups with the most records. Those past the limit aren't returned, so a distribution
 * can add up to less than the table.
 */
const largestGroups = (plan: GelirGiderTabloPlani, key: string, fields: readonly string[]) =>
  `SELECT TOP (@limit) ${fields.join(', ')} ${from(plan)} GROUP BY ${key} ORDER BY ${COUNT} DESC`;

function buildGelirGiderOranQuery(plan: GelirGiderTabloPlani): string | null {
  if (!plan.rate) return null;
  // Two decimals bring floating-point neighbours into one group: 19.999999 and 20 both become
  // 20.00.
  const rate = `CAST(ROUND(CAST(${quoteIdent(plan.rate)} AS float), 2) AS decimal(9,2))`;
  const fields = [asText(rate, 'oran', 12), asText(COUNT, 'n'), sum(plan.net, 'net'), sum(plan.vat, 'kdv')];
  return largestGroups(plan, rate, fields);
}

function buildGelirGiderKodQuery(plan: GelirGiderTabloPlani): string | null {
  if (!plan.code) return null;
  // Cut to the eight characters that the output field holds; codes that agree that far share a
  // group.
  const code = `LEFT(CAST(${quoteIdent(plan.code)} AS nvarchar(40)), 8)`;
  return largestGroups(plan, code, [asText(code, 'kod', 8), asText(COUNT, 'n'), sum(plan.net, 'net')]);
}

function tabloAdimlari(side: BookSide, plan: GelirGiderTabloPlani): ReadStep[] {
  // Serves both as the TOP parameter and as the cap on returned rows, so the two can't drift
  // apart.
  const limit = GELIR_GIDER_GRUP_SINIRI.value;
  // Without its column a distribution has no SQL and so no step; the reading then finds no rows
  // under that name.
  const distribution = (name: 'oran' | 'kod', sql: string | null, label: string) =>
    sql ? [{ id: stepId(`${side}_${name}`), sql, params: { limit }, maxRows: limit, label }] : [];
  return [
    {
      id: stepId(`${side}_aylik`),
      sql: buildGelirGiderAylikQuery(plan),
      maxRows: MONTH_GROUP_CAP,
      label: `${SIDE_NAMES[side]} defteri aylık toplamları okunuyor`,
    },
    {
      id: stepId(`${side}_kontrol`),
      sql: buildGelirGiderKontrolQuery(plan),
      params: { tolerans: GELIR_GIDER_YUVARLAMA_TOLERANSI_KURUS.value },
      maxRows: 1,
      label: `${SIDE_NAMES[side]} defteri tutarlılığı denetleniyor`,
    },
    ...distribution('oran', buildGelirGiderOranQuery(plan), 'KDV oranı dağılımı okunuyor'),
    ...distribution('kod', buildGelirGiderKodQuery(plan), 'Kayıt türü kodu dağılımı okunuyor'),
  ];
}

/**
 * The ids come from stepId, and readingOf looks the results up by the same names, so a step
 * renamed here must be renamed there. A side without a plan adds no steps, and the journal is only
 * counted.
 */
export function stepsOf(plan: GelirGiderOkumaPlani): ReadStep[] {
  const steps = BOOK_SIDES.flatMap((side) => (plan[side] ? tabloAdimlari(side, plan[side]) : []));
  if (plan.yevmiye)
    steps.push({
      id: stepId('yevmiye'),
      sql: `SELECT ${asText(COUNT, 'n')} ${from(plan.yevmiye)}`,
      maxRows: 1,
      label: 'Muhasebe fişi (yevmiye) satırları sayılıyor',
    });
  return steps;
}
