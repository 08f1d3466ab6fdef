// The tax authority's public calendar, read in consecutive windows of days.
import { z } from 'zod';
import { addDays, isValidIsoDate } from '#shared/dates/iso-date.ts';
import { defined } from '#shared/money/defined.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { workOfTask } from '#shared/nakit/tasks.ts';
import { onOwnDay } from '#shared/takvim/own-days.ts';
import { findById, type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { cashflowItems, ofisWorkItems, tasks } from '../../db/schema/index.ts';
import { listPlannedTaxItems } from '../../db/stores/nakit/cashflow-items.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { listTasks } from '../../db/stores/takvim/tasks.ts';
import {
  calendarOnListedDays,
  insertTaxCalendarRows,
  type NewTaxCalendarRow,
} from '../../db/stores/takvim/tax-calendar.ts';
import { NetworkNotAllowedError } from '../../runtime/net/allowlist.ts';
import { ResponseTooLargeError } from '../../runtime/net/exchange.ts';
import {
  createNetworkClient,
  type NetworkClientOptions,
  type TextAnswer,
} from '../../runtime/net/network-client.ts';

/**
 * The windows join up without a gap or overlap: the first runs from today to day 29 after it, the
 * second from day 30 to day 59, and four of them end 119 days after today.
 */
export const GIB_CALENDAR = {
  url: 'https://gib.gov.tr/api/gibportal/vergiTakvimi/specification/listAll',
  referer: 'https://gib.gov.tr/vergi-takvimi',
  windowDays: 30,
  windowCount: 4,
} as const;

/**
 * Handed to the network client as its limit, 2,097,152 bytes; an answer refused for its size ends
 * the fetch with 'hata' in stopOf.
 */
export const GIB_MAX_RESPONSE_BYTES = defined(
  2 * 1024 * 1024,
  'Bir yılın tüm takvimi yaklaşık 200 KB tutar.',
  '2026-01-01',
);

const UNREADABLE = 'GİB yanıtı okunamadı; yerleşik liste kullanılıyor.';

export type CalendarNetwork = Pick<NetworkClientOptions, 'enabled' | 'fetchImpl'>;

export interface GibFetch {
  status: 'kapali' | 'hata' | 'cevrimdisi' | 'guncellendi';
  message: string;
  /** Of the windows that were read before reading stopped. */
  rows: NewTaxCalendarRow[];
  /**
   * Counts the rows read, not the new ones; storeCalendarRows tells how many were added.
   */
  fetched: number;
  /**
   * Null, like `to`, only for 'kapali', when no day was asked for.
   */
  from: string | null;
  /**
   * Last day of the last window that was read; it stays at today if the first request fails or no
   * answer held a list.
   */
  to: string | null;
}

interface DateWindow {
  from: string;
  to: string;
}

/**
 * Entries stay unknown here and are checked one by one with itemSchema, so a single malformed
 * entry is dropped without losing the rest of its window.
 */
const answerSchema = z.object({ resultContainer: z.array(z.unknown()) });
const itemSchema = z.object({
  stopdate: z.string(),
  title: z.string(),
  taxType: z.string().nullish(),
  periodDescription: z.string().nullish(),
  description: z.string().nullish(),
});

/** The service's texts hold markup and doubled blanks. */
const plain = (text: string | null | undefined, most: number) =>
  (text ?? '')
    .replace(/<[^<>]*>|&nbsp;/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, most);

/**
 * A body without a list gives no rows instead of throwing, so the caller has to tell an error
 * answer from an empty window by itself.
 */
export function parseGibResponse(
  body: unknown,
  { from, to }: DateWindow,
  fetchedAt: string,
): NewTaxCalendarRow[] {
  return (answerSchema.safeParse(body).data?.resultContainer ?? []).flatMap((entry) => {
    const item = itemSchema.safeParse(entry).data;
    // Keeps the day of a timestamp: '2026-01-26T23:59:59' becomes '2026-01-26'. ISO days sort as
    // text, which is why the window check below can compare strings; it also keeps a deadline
    // outside the asked days from coming in through a neighbouring window.
    const dueDate = item?.stopdate.slice(0, 10) ?? '';
    if (!item || !isValidIsoDate(dueDate) || dueDate < from || dueDate > to) return [];
    return {
      dueDate,
      title: plain(item.title, 300),
      taxType: plain(item.taxType, 120) || 'GİB Vergi Takvimi',
      periodLabel: plain(item.periodDescription, 120),
      source: 'GIB',
      packageVersion: null,
      basis: 'GİB Vergi Takvimi (gib.gov.tr)',
      note: plain(item.description, 500) || null,
      fetchedAt,
    };
  });
}

/**
 * Both end days count in full, from the first second of `from` to the last of `to`.
 */
const requestOf = ({ from, to }: DateWindow) => ({
  globalOperator: 'AND',
  searchRequestListDTOS: [
    {
      column: 'stopdate',
      value: `${from}T00:00:00,${to}T23:59:59`,
      joinTable: 'subject',
      operation: 'BETWEEN',
      formatDate: true,
      formatBoolean: false,
    },
  ],
});

type Stop = Pick<GibFetch, 'status' | 'message'>;

/**
 * Only an oversized answer is 'hata' here, since the service did reply; every other failure of the
 * request, a refused address included, counts as 'cevrimdisi'.
 */
function stopOf(error: unknown): Stop {
  if (error instanceof ResponseTooLargeError)
    return { status: 'hata', message: 'GİB yanıtı beklenenden büyük olduğu için kullanılmadı.' };
  return {
    status: 'cevrimdisi',
    message:
      error instanceof NetworkNotAllowedError
        ? 'GİB adresi izin listesinde olmadığı için bağlantı kurulmadı.'
        : 'GİB vergi takvimine ulaşılamadı; yerleşik liste kullanılıyor.',
  };
}

/**
 * The parsed body is wrapped in an object so that the caller can tell it from a Stop by the key
 * 'status', even if the service's own JSON is null or has a field of that name.
 */
function bodyOf({ ok, status, text }: TextAnswer): { body: unknown } | Stop {
  if (!ok)
    return {
      status: 'hata',
      message: `GİB vergi takvimi ${status} koduyla yanıt verdi; yerleşik liste kullanılıyor.`,
    };
  // Needs its own catch: stopOf stands beside this function in the same then() and sees only
  // errors of the request, not those thrown here.
  try {
    return { body: JSON.parse(text) };
  } catch {
    return { status: 'hata', message: UNREADABLE };
  }
}

export async function fetchGibCalendar(
  network: CalendarNetwork,
  today: string,
  fetchedAt: string,
): Promise<GibFetch> {
  if (!network.enabled) {
    const message = 'Dış bağlantı kapalı olduğu için GİB takvimi güncellenmedi; yerleşik liste kullanılıyor.';
    return { status: 'kapali', message, rows: [], fetched: 0, from: null, to: null };
  }
  const { url, referer, windowDays, windowCount } = GIB_CALENDAR;
  const client = createNetworkClient({ ...network, maxBytes: GIB_MAX_RESPONSE_BYTES.value });
  const rows: NewTaxCalendarRow[] = [];
  let to = today;
  let listed = false;
  // Reads `rows` and `to` when called, so a stop keeps what was gathered. If the third request
  // fails, the result holds the rows of the first two windows and `to` is 59 days after today.
  const end = (stop: Stop): GibFetch => ({ ...stop, rows, fetched: rows.length, from: today, to });

  for (let index = 0; index < windowCount; index++) {
    const days = {
      from: addDays(today, index * windowDays),
      to: addDays(today, (index + 1) * windowDays - 1),
    };
    const answer = await client.postJson(url, requestOf(days), { Referer: referer }).then(bodyOf, stopOf);
    if ('status' in answer) return end(answer);
    // One window with a readable list is enough for the whole fetch to count as read.
    listed ||= answerSchema.safeParse(answer.body).success;
    rows.push(...parseGibResponse(answer.body, days, fetchedAt));
    to = days.to;
  }
  // The service words its errors as JSON too; they don't mean that nothing is due.
  if (!listed) return { ...end({ status: 'hata', message: UNREADABLE }), to: today };
  return end({
    status: 'guncellendi',
    message: `GİB vergi takvimi okundu: ${rows.length} yükümlülük (${today} – ${to}).`,
  });
}

/**
 * Doesn't look at the status: rows read before a fetch stopped are stored as well.
 */
export const storeGibRows = (repo: RepoContext, { rows }: GibFetch): number => storeCalendarRows(repo, rows);

/** Gives the number of new rows. What waits for a deadline that they move is paid and done on its new day. */
export function storeCalendarRows(repo: RepoContext, rows: readonly NewTaxCalendarRow[]): number {
  const { db } = repo;
  // Must be read before the insert, since the old days can't be told afterwards; comparing both
  // states shows which deadlines the new rows moved.
  const before = calendarOnListedDays(db);
  const added = insertTaxCalendarRows(db, rows);
  if (!added) return 0;
  const after = calendarOnListedDays(db);
  /** None for what a user planned for another day: that stays there. */
  function movedDay(companyId: string, calendarId: string | null, day: string | null): string | null {
    const [old, now] = [before.get(calendarId), after.get(calendarId)];
    if (!old || !now || old.dueDate === now.dueDate) return null;
    const years = companyYears(db, companyId);
    const moved = onOwnDay(now, years).dueDate;
    // Both days are first put on the company's own fiscal year. If a deadline goes from the 26th
    // to the 28th, an item planned for the 26th follows it and one set to the 20th stays. Nothing
    // is saved if the company's own day comes out unchanged.
    return day === onOwnDay(old, years).dueDate && day !== moved ? moved : null;
  }
  const reason = 'Vergi takvimindeki son gün değişti';
  for (const { id, companyId, version, dueDate, linkedId, status } of listPlannedTaxItems(db, {})) {
    // Items that are no longer open keep the day they had.
    const day = isOpenCashflowItem({ status }) ? movedDay(companyId, linkedId, dueDate) : null;
    if (day) saveWithHistory(cashflowItems, { id, version, dueDate: day }, repo, reason);
  }
  // A task holds its own due date, but the company and the calendar row come from the work item it
  // belongs to; without one it is left alone.
  for (const task of listTasks(db, { statuses: ['acik'] })) {
    const work = findById(repo, ofisWorkItems, workOfTask(task) ?? '');
    const day = work ? movedDay(work.companyId, work.calendarId, task.dueDate) : null;
    if (day) saveWithHistory(tasks, { id: task.id, version: task.version, dueDate: day }, repo, reason);
  }
  return added;
}
