/*
 * Answers the calls on promissory notes: listing, summary, entry, correction, status changes and
 * history. Entry and correction share one validation and change the note's details, while the
 * status moves only through setStatus, which keeps the changes in the order of their dates. That
 * order lets the summary and the rediscount work out the portfolio of a past day from the stored
 * history. Each write goes through saveWithHistory and is then audited.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  senetCariler,
  senetCreate,
  senetGecmis,
  senetList,
  senetOzet,
  senetReeskont,
  senetSetStatus,
  senetUpdate,
} from '#shared/contracts/musteri/senet.ts';
import { payDayOf } from '#shared/dates/due-day.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { senetYaslandirma } from '#shared/musteri/senet/maturities.ts';
import {
  ILK_DURUM,
  SENET_DURUM_ADLARI,
  SENET_DURUMLARI_YONE_GORE,
  SENET_YONLERI,
  senetAcikMi,
} from '#shared/musteri/senet/notes.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { promissoryNotes } from '../../db/schema/index.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import { listCustomers } from '../../db/stores/musteri/customers.ts';
import {
  findActivePromissoryNote,
  listPromissoryNotes,
  type PromissoryNoteRow,
} from '../../db/stores/musteri/promissory-notes.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { auditSaved } from '../../nakit/records/record-writes.ts';
import { promissoryNotes as matchedNotes } from '../../nakit/statements/lines.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { onlyPostpones } from '../../router/month-check.ts';
import type { Router } from '../../router/router.ts';
import { customerAccessOf } from '../../users/customer-access.ts';
import { requireCompanyCustomer } from '../access.ts';
import { byTitle } from '../dosya/customers.ts';
import { listPromissoryNoteStatusHistory, loadPortfolio, versionStatus } from './portfolio.ts';
import { rediscountNotes } from './rediscount.ts';

export function registerSenetService(router: Router): void {
  router.handle(senetList, list);
  // Notes are open to more users than customers; theirs are entered without a link.
  router.handle(senetCariler, ({ companyId }, ctx) =>
    customerAccessOf(ctx).allowed ? listCustomers(ctx.db, { companyIds: [companyId] }).sort(byTitle) : [],
  );
  router.handle(senetOzet, summary);
  router.handle(senetCreate, create);
  router.handle(senetUpdate, update);
  router.handle(senetSetStatus, setStatus);
  router.handle(senetGecmis, history);
  router.handle(senetReeskont, rediscountNotes);
  // The matching of statement lines marks notes as paid through the same function as the users'
  // calls, so that every check on status and date holds there too.
  matchedNotes.provide({ markPaid: setStatus });
}

/**
 * The remaining days run to the pay day derived from the due date, not to the due date itself.
 * `acik` follows the status now stored in the row, so another `asOf` moves only the days.
 */
const senetDto = (row: PromissoryNoteRow, asOf: string) => ({
  ...row,
  acik: senetAcikMi(row.direction, row.status),
  daysLeft: daysBetween(asOf, payDayOf(row.dueDate)),
});

/**
 * Filters that are left out stay undefined; a single status is wrapped because the store takes a
 * list.
 */
function list({ companyId, asOf, status, ...filter }: InputOf<typeof senetList>, ctx: HandlerContext) {
  return listPromissoryNotes(ctx.db, {
    ...filter,
    companyIds: companyIdsInReach(ctx, companyId),
    statuses: status && [status],
  }).map((row) => senetDto(row, asOf ?? todayOf(ctx)));
}

/**
 * Unlike the list, this reads the portfolio through loadPortfolio and ages it for the day asked
 * about, once for each direction.
 */
function summary(view: InputOf<typeof senetOzet>, ctx: HandlerContext) {
  const asOf = view.asOf ?? todayOf(ctx);
  const portfolio = loadPortfolio(ctx.db, companyIdsInReach(ctx, view.companyId));
  return { asOf, yonler: cappedFigures(SENET_YONLERI.map((yon) => senetYaslandirma(portfolio, yon, asOf))) };
}

/**
 * Shared by entry and correction. `editedId` keeps a note that is being corrected from being found
 * as its own duplicate, and it also picks the wording of the refusal.
 */
function validate(ctx: HandlerContext, note: InputOf<typeof senetCreate>, editedId?: string): void {
  // ISO dates compare correctly as text; a note that is due on its day of issue passes.
  if (note.dueDate < note.issueDate)
    throw fieldError('dueDate', 'Vade tarihi düzenleme tarihinden önce olamaz.');
  if (note.customerId) requireCompanyCustomer(ctx, note.customerId, note.companyId, 'customerId');
  if (findActivePromissoryNote(ctx.db, note, editedId))
    throw fieldError(
      'noteNo',
      editedId
        ? 'Bu yön, numara ve karşı tarafla başka bir senet zaten kayıtlı.'
        : 'Bu yön, numara ve karşı tarafla bir senet zaten kayıtlı. Aynı senedi ikinci kez girmeyin.',
    );
}

function create(input: InputOf<typeof senetCreate>, ctx: HandlerContext) {
  // The company is checked first, before the customer and any duplicate are looked up.
  requireActiveCompany(ctx, input.companyId);
  validate(ctx, input);
  const note = saveWithHistory(promissoryNotes, input, ctx.repo, 'Senet portföye girildi');
  auditSaved(ctx, 'promissory_notes', note);
  return senetDto(note, todayOf(ctx));
}

function update(input: InputOf<typeof senetUpdate>, ctx: HandlerContext) {
  const before = requireOwned(ctx, promissoryNotes, input, 'Senet');
  // Once a note has an outcome its details are fixed. It has to return to the initial status
  // before they can be corrected, so the history never mixes a settled note with changed terms.
  if (before.status !== ILK_DURUM)
    throw new ZvError(
      'DOGRULAMA',
      'Yalnız portföydeki senet düzeltilebilir. Sonuçlanan senedi önce portföye döndürün.',
    );
  // The direction decides which statuses a note may take, so a change of it could leave the stored
  // history with impossible ones.
  if (input.direction !== before.direction)
    throw fieldError(
      'direction',
      'Senedin yönü değiştirilemez. Yanlış girildiyse senedi arşive alıp doğru yönle yeniden girin.',
    );
  validate(ctx, input, before.id);
  // A mere postponement concerns only the month of the new due date. Any other correction concerns
  // the months of both issue dates, since it may move the note from one to the other.
  const touched = onlyPostpones(before, input) ? [input.dueDate] : [before.issueDate, input.issueDate];
  for (const date of touched) ctx.assertMonthOpen(before.companyId, date);
  const after = saveWithHistory(promissoryNotes, input, ctx.repo, 'Senet düzeltildi');
  auditSaved(ctx, 'promissory_notes', after, before);
  return senetDto(after, todayOf(ctx));
}

/** Changes stay in the order of their dates, so that the status at any day can be told. */
function assertStatusDate(
  note: PromissoryNoteRow,
  date: string,
  preceding: string | null | undefined,
  today: string,
): void {
  // The same day is allowed at both lower bounds: a note may change on its day of issue, and twice
  // on one day.
  if (date < note.issueDate)
    throw fieldError('statusDate', 'İşlem tarihi senedin düzenleme tarihinden önce olamaz.');
  if (preceding && date < preceding)
    throw fieldError(
      'statusDate',
      `İşlem tarihi bir önceki durum değişikliğinin tarihinden (${formatDateTR(preceding)}) önce olamaz. Geçmişe dönük bir değişikliği bu tarihten önceye yazmayın; sırayı korumak için işlem tarihini kontrol edin.`,
    );
  if (date > today)
    throw fieldError(
      'statusDate',
      `İşlem tarihi bugünden (${formatDateTR(today)}) ileri olamaz. Henüz gerçekleşmemiş tahsil, ciro ya da ödemeyi gerçekleştiği gün kaydedin.`,
    );
}

/**
 * Moves a note to another status or, when the status stays the same, corrects the day of its last
 * change. The checks run before the single write, so a refusal leaves the note as it was.
 */
function setStatus(input: InputOf<typeof senetSetStatus>, ctx: HandlerContext) {
  const { id, companyId, version, status, statusDate, reason } = input;
  const before = requireOwned(ctx, promissoryNotes, input, 'Senet');
  // Receivable and payable notes have separate sets of statuses; one that belongs only to the
  // other direction is refused.
  if (!SENET_DURUMLARI_YONE_GORE[before.direction].includes(status))
    throw new ZvError(
      'DOGRULAMA',
      `${before.direction === 'alacak' ? 'Alacak' : 'Borç'} senedi "${SENET_DURUM_ADLARI[status]}" durumuna alınamaz.`,
    );
  const corrects = status === before.status;
  const changes = listPromissoryNoteStatusHistory(ctx.db, [id]).get(id);
  // The day of the last change comes from the history where there is one, otherwise from the note
  // itself.
  const changedOn = changes ? changes.at(-1)?.tarih : before.statusDate;
  // A note that was never changed has no day to correct, and the same day again would correct
  // nothing.
  if (corrects && (!changedOn || changedOn === statusDate))
    throw new ZvError('DOGRULAMA', 'Senet zaten bu durumda.');
  // This also covers a correction of the day of archiving.
  if (status === 'arsiv' && !ctx.hasPermission('delete'))
    throw new ZvError('YETKI_YOK', "Senedi arşive almak için 'Arşivleme ve silme' yetkisi gerekir.", {
      permission: 'delete',
    });
  // A correction replaces the last change, so its lower bound is the one before. With a protest on
  // 29 December and a collection on 15 January, moving the collection to 30 December is compared
  // with the 29th, not with the 15th.
  assertStatusDate(before, statusDate, corrects ? changes?.at(-2)?.tarih : changedOn, todayOf(ctx));
  // A correction takes the change out of the month where it stood, so that month must still be
  // open.
  if (corrects && status !== 'arsiv') ctx.assertMonthOpen(companyId, changedOn ?? statusDate);
  // Archived notes do not count as duplicates, so an equal note may have been entered meanwhile;
  // leaving the archive would make two active ones.
  if (before.status === 'arsiv' && !corrects && findActivePromissoryNote(ctx.db, before, id))
    throw new ZvError(
      'DOGRULAMA',
      'Aynı yön, numara ve karşı tarafla başka bir etkin senet kaydı var; arşivdeki senet yeniden etkinleştirilemez.',
    );
  const after = saveWithHistory(promissoryNotes, { id, version, status, statusDate }, ctx.repo, reason, {
    action: 'status',
  });
  // The audit entry holds only the two fields that a status change touches, with the reason that
  // the user gave.
  auditRecord(ctx, {
    table: 'promissory_notes',
    id,
    companyId,
    before: { status: before.status, statusDate: before.statusDate },
    after: { status, statusDate },
    reason,
  });
  return senetDto(after, todayOf(ctx));
}

/**
 * requireOwned comes first, so the history is read only for a note that passed the ownership
 * check.
 */
function history(input: InputOf<typeof senetGecmis>, ctx: HandlerContext) {
  const { id } = requireOwned(ctx, promissoryNotes, input, 'Senet');
  const users = userNames(ctx.db);
  // The fields from versionStatus come after the row's own and replace those of the same name. A
  // user who is no longer found gives a null name.
  return listRecordHistory(ctx.db, 'promissory_notes', id).map((row) => ({
    ...row,
    ...versionStatus(row),
    at: row.changedAt,
    byName: users.get(row.changedBy ?? '') ?? null,
  }));
}
