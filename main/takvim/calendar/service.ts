/*
 * Wires the tax calendar into the router, the reports, the alerts and the parameter hooks, and
 * writes its changes. Reading goes straight to buildTakvim. A download is fetched first and stored
 * afterwards, both for a user's request and for the hook, so no write waits on the network. Adding
 * to the plan saves a cash flow item that points back at the calendar row. Both of the user's
 * writes are followed by an audit record.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  uyumTakvim,
  uyumTakvimGuncelle,
  uyumTakvimPlanaEkle,
} from '#shared/contracts/takvim/vergi-takvimi.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { isTaxDeadline } from '#shared/parametre/tax-deadline.ts';
import { onOwnDay } from '#shared/takvim/own-days.ts';
import { TAX_CALENDAR_PHASE_LABELS } from '#shared/takvim/vergi/calendar.ts';
import { formatDate } from '#shared/text/dates.ts';
import { withTransaction } from '../../db/connection.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { cashflowItems } from '../../db/schema/index.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { calendarOnListedDays } from '../../db/stores/takvim/tax-calendar.ts';
import { requireOpenTaxDate } from '../../nakit/records/cashflow-items.ts';
import { calendarStore } from '../../parametre/packages/import.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { taxCalendarAlertScanner } from './alerts.ts';
import { fetchGibCalendar, type GibFetch, storeCalendarRows, storeGibRows } from './gib.ts';
import { taxCalendarReport } from './report.ts';
import { buildTakvim } from './view.ts';

export function registerCalendarHandlers(router: Router, { yonetim, database }: ServiceDeps): void {
  // The platform settings are read at each call, so a change to the network switch counts from the
  // next download.
  const download = (now: Date) => {
    const { networkEnabled: enabled, fetchImpl } = yonetim.platform;
    return fetchGibCalendar({ enabled, fetchImpl }, localDateIso(now), now.toISOString());
  };
  router.handle(uyumTakvim, (input, ctx) =>
    buildTakvim(ctx, { ...input, asOf: input.asOf ?? localDateIso(ctx.nowDate) }),
  );
  router.handle(uyumTakvimPlanaEkle, addToPlan);
  // prepare does the slow fetch, and its result reaches the handler as read.
  router.handle(uyumTakvimGuncelle, (_, ctx, read: GibFetch) => storeDownload(ctx, read), {
    prepare: (_, ctx) => download(ctx.nowDate),
  });
  offerReports(taxCalendarReport);
  registerBelgeOzeti({
    kod: taxCalendarReport.code,
    konu: 'Son günler',
    rota: '/uyum/vergi-takvimi',
    dayanak: ['Vergi takvimi ve nakit planı'],
    bekleyen: [
      {
        tablo: 'Son günler',
        // This gets the report's formatted rows, so the phase is text here and is told by the
        // start of its label.
        bekler: ({ phase, type }) =>
          isTaxDeadline({ taxType: String(type) }) &&
          !String(phase).startsWith(TAX_CALENDAR_PHASE_LABELS.gecmis),
        oncelik: 'orta',
        // The first row is called the earliest, which rests on buildTakvim sorting by due date.
        // Three rows give further a length of 2 and the sentence the number 3.
        metin: ([first, ...further]) =>
          `${further.length + 1} yükümlülüğün son günü gelmedi; ilki ${formatDate(String(first?.due))}: ${first?.title}.`,
      },
    ],
  });
  calendarStore.provide({ add: storeCalendarRows });
  yonetim.alerts.registerScanner(taxCalendarAlertScanner);
  // There is no handler context here, so rows are saved under a system context. The download is
  // awaited before withTransaction, whose callback has no await of its own.
  yonetim.paramsHooks.push(async () => {
    const now = yonetim.clock();
    const read = await download(now);
    const repo = systemContext(database.db, now.toISOString());
    const added = withTransaction(database, () => storeGibRows(repo, read));
    return read.status === 'guncellendi' ? `${read.message} ${added} yeni yükümlülük eklendi.` : read.message;
  });
}

/**
 * Rows are stored before the status is looked at, so what could be read of an incomplete download
 * is kept. The audit record holds the status as fetched: a good run that adds nothing is recorded
 * as guncellendi, though the reply says guncel.
 */
function storeDownload(ctx: HandlerContext, read: GibFetch): ResultOf<typeof uyumTakvimGuncelle> {
  const { status, message, fetched, from, to } = read;
  const added = storeGibRows(ctx.repo, read);
  const counts = { fetched, added, from, to };
  auditRecord(ctx, { table: 'tax_calendar', id: 'gib', after: { status, ...counts } });
  if (status !== 'guncellendi')
    return {
      ...counts,
      status,
      message: added ? `${message} Okunabilen ${added} yükümlülük eklendi.` : message,
    };
  return added
    ? { ...counts, status, message: `${message} ${added} yeni yükümlülük eklendi.` }
    : { ...counts, status: 'guncel', message: `${message} Yeni yükümlülük yoktu; takvim güncel.` };
}

/**
 * Both guards run before the save, so a refusal leaves no item behind.
 */
function addToPlan(
  { calendarId, note, ...payment }: InputOf<typeof uyumTakvimPlanaEkle>,
  ctx: HandlerContext,
) {
  const { companyId } = payment;
  requireActiveCompany(ctx, companyId);
  const stored = requireOpenTaxDate(ctx, companyId, calendarId);
  // The listed day may differ from the stored one, and the company's fiscal years may shift it
  // again. Title and note are taken from the final row.
  const listed = calendarOnListedDays(ctx.db).get(calendarId) ?? stored;
  const row = onOwnDay(listed, companyYears(ctx.db, companyId));
  const subject = [row.taxType, row.periodLabel].filter(Boolean).join(' · ');
  // The fixed fields come after the spread, so the input can't override them. linkedId keeps the
  // id of the calendar row, by which plans are matched to deadlines. Only a missing note gets the
  // default text; an empty string stays.
  const item = saveWithHistory(
    cashflowItems,
    {
      ...payment,
      kind: 'odeme',
      source: 'vergi',
      title: row.title,
      counterparty: 'Vergi dairesi (GİB)',
      probability: 'kesin',
      linkedTable: 'tax_calendar',
      linkedId: calendarId,
      note: note ?? `Vergi takvimi: ${subject} (son gün ${formatDate(row.dueDate)})`,
    },
    ctx.repo,
    'Vergi takviminden nakit planına eklendi',
  );
  auditRecord(ctx, { table: 'cashflow_items', id: item.id, companyId, after: { ...item, calendarId } });
  return item;
}
