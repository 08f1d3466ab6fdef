import type { CompanyDeletability, PeriodDeletability } from '../../contracts/sirket/archiving.ts';
import { formatMonth } from '../../text/dates.ts';
import { formatInteger } from '../../text/display.ts';
import { companyTableLabel } from './table-labels.ts';

/** How many rows of one table hang on a record. */
interface TableCount {
  table: string;
  count: number;
}

/** What keeps a company's periods, and so the company, from being deleted. */
export interface PeriodBlocks {
  closed: number;
  withRecords: number;
}

const NAMED_TABLES = 3;

const labelled = (counts: readonly TableCount[]) =>
  counts.map(({ table, count }) => ({ table, label: companyTableLabel(table), count }));

const totalOf = (counts: readonly TableCount[]) => counts.reduce((total, { count }) => total + count, 0);

/** `counts` names what hangs on the company, the fullest table first. */
export function deletabilityOf(
  id: string,
  counts: readonly TableCount[],
  programSourceCount = 0,
  { closed, withRecords }: PeriodBlocks = { closed: 0, withRecords: 0 },
): CompanyDeletability {
  const tables = labelled(counts);
  const isPeriod = ({ table }: TableCount) => table === 'fiscal_periods';
  const records = tables.filter((entry) => !isPeriod(entry));
  const recordCount = totalOf(records);
  const fullest = records
    .slice(0, NAMED_TABLES)
    .map(({ label, count }) => `${label}: ${formatInteger(count)}`)
    .join(', ');
  let reason: string | null = null;
  if (recordCount)
    reason = `Şirkete ${formatInteger(recordCount)} kayıt bağlı (${fullest}); kayıtlarınızı korumak için bu yolla kalıcı silinemez. Şirketi arşive alın; işiniz bitince "Arşivdekileri göster" ile geri alabilirsiniz. Verileriyle birlikte silmek gerekiyorsa arşivdeki şirketin menüsünden "Verileriyle birlikte kalıcı sil…" seçilir (önce otomatik yedek alınır).`;
  else if (closed)
    reason = `Şirketin ${formatInteger(closed)} kapalı dönemi var; kapalı dönem silinmez. Önce dönemleri yeniden açın ya da şirketi arşive alın.`;
  else if (withRecords)
    reason = `Şirketin ${formatInteger(withRecords)} dönemine kayıt bağlı; kalıcı silinemez. Şirketi arşive alın.`;
  return {
    id,
    deletable: reason === null,
    periodCount: totalOf(tables.filter(isPeriod)),
    recordCount,
    tables,
    reason,
    programSourceCount,
  };
}

interface Period {
  id: string;
  label: string;
  status: string;
  /** What an archived period was before. */
  archivedFrom: string | null;
  startDate: string;
  endDate: string;
}

/** A period that went into the archive closed still keeps its months closed there. */
export const isPeriodClosed = ({ status, archivedFrom }: Pick<Period, 'status' | 'archivedFrom'>): boolean =>
  status === 'kapali' || archivedFrom === 'kapali';

/** The first of the company's closed months that lies in the period. */
export const closedMonthIn = (
  { startDate, endDate }: Pick<Period, 'startDate' | 'endDate'>,
  closedMonths: readonly string[],
): string | undefined =>
  closedMonths.find((month) => month >= startDate.slice(0, 7) && month <= endDate.slice(0, 7));

/** `references` names what refers to the period, `closedMonths` the closed months of its company. */
export function periodDeletabilityOf(
  period: Period,
  references: readonly TableCount[],
  closedMonths: readonly string[],
): PeriodDeletability {
  const { id, label, status } = period;
  const recordCount = totalOf(references);
  const month = closedMonthIn(period, closedMonths);
  let reason: string | null = null;
  if (recordCount)
    reason = `${label} dönemine ${formatInteger(recordCount)} kayıt bağlı olduğu için kalıcı silinemez; kayıtlarınız korunur. Dönemi arşive alabilirsiniz.`;
  else if (isPeriodClosed(period))
    reason = `${label} dönemi kapalı; kapalı dönem silinmez. ${status === 'arsiv' ? 'Önce dönemi arşivden çıkarıp yeniden açın.' : 'Önce dönemi yeniden açın ya da arşive alın.'}`;
  else if (month)
    reason = `${label} döneminde kapatılmış bir ay (${formatMonth(month)}) var; ay kapanışı korunduğu için silinmez. Önce ayı yeniden açın ya da dönemi arşive alın.`;
  return { id, deletable: reason === null, recordCount, tables: labelled(references), reason };
}
