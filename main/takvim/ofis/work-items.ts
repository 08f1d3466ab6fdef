/*
 * Writes the office's period work and the returns filed for it. Work comes either in bulk from
 * calendar rows or from the form, and a filing always belongs to one work item. Each path first
 * makes sure of the client or the work, then refuses bad input, and only then saves the record.
 * Filing and work are tied by the stage as well: a return that has left the office moves its work
 * on to the check.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  ofisBeyanKaydet,
  ofisIsKaydet,
  ofisTakvimdenIsOlustur,
} from '#shared/contracts/takvim/ofis-records.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { ofisTaxKey } from '#shared/parametre/tax-deadline.ts';
import { validateFiling } from '#shared/takvim/ofis/filing.ts';
import type { WorkStage } from '#shared/takvim/ofis/vocabulary.ts';
import { onOwnDay } from '#shared/takvim/own-days.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { ofisClients, ofisFilings, ofisWorkItems } from '../../db/schema/index.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import {
  listCalendarWork,
  listOfisFilings,
  listOfisObligations,
  type OfisWorkItemRow,
  onCalendarDays,
} from '../../db/stores/takvim/office.ts';
import { calendarOnListedDays, type TaxCalendarRow } from '../../db/stores/takvim/tax-calendar.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import { afterToday, editedRecord, refuseIfAny, saveRecord } from '../../router/records.ts';
import { assigneeProblem, listColleagues, workersAmong } from '../../users/colleagues.ts';
import { openClient, openWork } from './parents.ts';

/**
 * Given to both editedRecord and saveRecord, so that the record read before an edit and the one
 * saved come from the same table.
 */
const WORK = {
  table: ofisWorkItems,
  noun: 'Dönem işi',
  audited: ['title', 'dueDate', 'stage', 'clientApproval'],
} as const;
const FILING = {
  table: ofisFilings,
  noun: 'Beyan kaydı',
  audited: ['workItemId', 'state', 'sentOn', 'officialRef'],
} as const;

/** The client and the calendar's row, once it is sure that the one concerns the other. */
function obligedPair(ctx: HandlerContext, clientId: string, row: TaxCalendarRow | undefined) {
  // Throws at the first thing that doesn't fit and returns both records once all of it holds, so
  // createFromCalendar can go on without null checks.
  const client = findById(ctx, ofisClients, clientId);
  if (!client) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Mükellef kaydı'));
  // The company is known only through the client, so access is tested right after the lookup,
  // before the messages below tell whether the company is closed or the client archived.
  ctx.assertCompanyAccess(client.companyId);
  if (requireActiveCompany(ctx, client.companyId).status !== 'aktif')
    throw new ZvError(
      'DOGRULAMA',
      'Kapalı şirket için iş oluşturulamaz. Önce şirketi yeniden etkinleştirin.',
    );
  if (client.status !== 'aktif') throw new ZvError('DOGRULAMA', 'Arşivdeki mükellef için iş oluşturulamaz.');
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Vade Takvimi satırı'));
  // Compares tax keys, not the written names, since the client's list and the calendar may spell a
  // tax differently.
  if (
    !listOfisObligations(ctx.db, { clientIds: [clientId] }).some(
      ({ taxType }) => ofisTaxKey(taxType) === ofisTaxKey(row.taxType),
    )
  )
    throw new ZvError(
      'DOGRULAMA',
      `Bu mükellefin yükümlülükleri arasında "${row.taxType}" yok; takvimden iş oluşturmak için önce yükümlülüğü ekleyin.`,
    );
  return { client, row };
}

export function createFromCalendar(
  { items }: InputOf<typeof ofisTakvimdenIsOlustur>,
  ctx: HandlerContext,
): ResultOf<typeof ofisTakvimdenIsOlustur> {
  // Work is told apart by client and calendar row together: the same row may serve many clients,
  // and a client has many rows.
  const pairOf = ({ clientId, calendarId }: { clientId: string; calendarId: string | null }) =>
    `${clientId} ${calendarId}`;
  const taken = new Set(
    listCalendarWork(
      ctx.db,
      items.map(({ calendarId }) => calendarId),
    ).map(pairOf),
  );
  const calendar = calendarOnListedDays(ctx.db);
  const workerOf = workersAmong(listColleagues(ctx.db));
  const created: OfisWorkItemRow[] = [];
  for (const item of items) {
    // Runs before the test for existing work, so an item that isn't allowed is refused even if its
    // work was opened earlier.
    const { client, row } = obligedPair(ctx, item.clientId, calendar.get(item.calendarId));
    if (taken.has(pairOf(item))) continue;
    // Marks the pair within this request too. If A/1, A/1 and B/1 are asked for and none exists
    // yet, two are created and one is skipped.
    taken.add(pairOf(item));
    const { companyId } = client;
    // Title and due date follow the fiscal years of the client's company and may differ from the
    // row's own; the period label and the basis are taken from the row as it stands.
    const { title, dueDate } = onOwnDay(row, companyYears(ctx.db, companyId));
    // The item gives clientId and calendarId; the later fields are set here, not by the caller.
    // Both people pass through workerOf with the company, so the client's usual staff aren't
    // copied unchecked.
    const work = saveWithHistory(
      ofisWorkItems,
      {
        ...item,
        companyId,
        taxType: row.taxType,
        title,
        periodLabel: row.periodLabel || null,
        dueDate,
        dueSource: 'vade-takvimi',
        dueBasis: row.basis,
        assigneeUserId: workerOf(client.responsibleUserId, companyId),
        reviewerUserId: workerOf(client.reviewerUserId, companyId),
        stage: 'bekliyor',
        clientApproval: client.approvalRequired ? 'bekliyor' : 'gerekmiyor',
      },
      ctx.repo,
      "Dönem işi Vade Takvimi'nden oluşturuldu",
    );
    auditRecord(ctx, {
      table: 'ofis_work_items',
      id: work.id,
      companyId,
      after: { title, dueDate, calendarId: row.id },
    });
    created.push(work);
  }
  return { created: created.length, skipped: items.length - created.length, items: created };
}

function approvalDateMessage(
  ctx: HandlerContext,
  { clientApproval, approvedOn }: InputOf<typeof ofisIsKaydet>,
) {
  // A falsy result means no problem. A date without approval is refused, as is approval without a
  // date; a date that comes with approval still goes through afterToday.
  if (clientApproval !== 'onaylandi')
    return approvedOn && 'Onay tarihi yalnız "Müşteri onayladı" durumunda yazılır.';
  return approvedOn
    ? afterToday(ctx, approvedOn, 'Onay tarihi')
    : '"Müşteri onayladı" için onay tarihi yazılmalıdır.';
}

export function saveWork(input: InputOf<typeof ofisIsKaydet>, ctx: HandlerContext) {
  const { reviewerUserId, checkedOn } = input;
  openClient(ctx, input);
  const before = editedRecord(ctx, WORK, input);
  // Filled only for saved work that came from the calendar. New and hand-made work has null here
  // and keeps the title, period and date from the input.
  const fixed = before?.dueSource === 'vade-takvimi' ? onCalendarDays(ctx.db)(before) : null;
  const done = input.stage === 'tamamlandi';
  const problemOf = (field: 'assigneeUserId' | 'reviewerUserId') =>
    assigneeProblem(ctx.db, input[field], { companyId: input.companyId, kept: before?.[field] });
  // For calendar work, both the calendar's present day and the stored one are accepted, so a form
  // that was opened before the calendar moved can still be saved. If 28 April is stored and the
  // calendar now says 30 April, either passes and 5 May is refused.
  refuseIfAny({
    clientId: before && before.clientId !== input.clientId && 'İşin mükellefi değiştirilemez.',
    dueDate:
      fixed &&
      ![fixed.dueDate, before?.dueDate].includes(input.dueDate) &&
      "Vade Takvimi'nden gelen işin vadesi değiştirilemez. Farklı bir vade için elle yeni bir iş açın.",
    assigneeUserId: problemOf('assigneeUserId'),
    reviewerUserId:
      done && !reviewerUserId ? '"Tamamlandı" için kontrol eden seçilmelidir.' : problemOf('reviewerUserId'),
    checkedOn:
      done && !checkedOn
        ? '"Tamamlandı" için kontrol tarihi yazılmalıdır.'
        : afterToday(ctx, checkedOn, 'Kontrol tarihi'),
    approvedOn: approvalDateMessage(ctx, input),
    approvalRef:
      input.clientApproval === 'onaylandi' &&
      !input.approvalRef &&
      '"Müşteri onayladı" için onayın dayanağı (ör. e-posta yanıtı, imzalı form) yazılmalıdır.',
  });
  // The order of the spreads matters: the calendar's title, period and date overwrite the input,
  // so an accepted older date is still saved as the present one. completedOn keeps its first day
  // through later edits, and is cleared when the work leaves "tamamlandi".
  return saveRecord(ctx, WORK, {
    ...input,
    ...(fixed && { title: fixed.title, periodLabel: fixed.periodLabel, dueDate: fixed.dueDate }),
    dueSource: before?.dueSource ?? 'manuel',
    completedOn: done ? (before?.completedOn ?? todayOf(ctx)) : null,
  });
}

/**
 * With a null ownId, as for a new filing, any listed filing of the work counts; an edited one
 * doesn't stand in its own way.
 */
export const hasOtherFiling = (ctx: HandlerContext, workItemId: string, ownId: string | null): boolean =>
  listOfisFilings(ctx.db, { workItemIds: [workItemId] }).some(({ id }) => id !== ownId);

/** A return that was sent has left these behind; to be done, the work still has to be checked. */
const BEFORE_CHECK: readonly WorkStage[] = ['bekliyor', 'belge_bekleniyor', 'hazirlaniyor'];

export function saveFiling(input: InputOf<typeof ofisBeyanKaydet>, ctx: HandlerContext) {
  const work = openWork(ctx, input.workItemId, input.companyId);
  if (hasOtherFiling(ctx, input.workItemId, input.id))
    throw fieldError(
      'workItemId',
      input.id
        ? 'Bu iş için başka bir etkin beyan kaydı var.'
        : 'Bu iş için etkin bir beyan kaydı var; yeni kayıt açmak yerine mevcut kaydı düzenleyin.',
    );
  refuseIfAny(validateFiling(input, todayOf(ctx)));
  // An edited filing keeps the work item stored with it; the input's is used only for a new one.
  const saved = saveRecord(ctx, FILING, {
    ...input,
    workItemId: editedRecord(ctx, FILING, input)?.workItemId ?? input.workItemId,
  });
  // Only the three early stages are moved on, so work that is already being checked or is done
  // isn't pulled back when its filing is saved again. A filing still at "hazirlandi" leaves the
  // stage alone.
  if (input.state !== 'hazirlandi' && BEFORE_CHECK.includes(work.stage)) {
    const { id, version } = work;
    const stage = 'kontrolde';
    saveWithHistory(ofisWorkItems, { id, version, stage }, ctx.repo, 'Beyanı gönderildi');
    auditRecord(ctx, {
      table: 'ofis_work_items',
      id,
      companyId: work.companyId,
      before: { stage: work.stage },
      after: { stage },
    });
  }
  return saved;
}
