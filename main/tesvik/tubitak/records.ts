// The saves of what a TÜBİTAK file holds.

import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  tkdButceKaydet,
  tkdDonemKaydet,
  tkdOdemeKaydet,
  tkdTalepKaydet,
  tkdTalepSatiriKaydet,
  tkdTaslakHazirla,
} from '#shared/contracts/tesvik/tubitak/records.ts';
import { meets, NEVER, type Span } from '#shared/dates/span.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { storedUnlessChanged } from '#shared/nakit/records/booked.ts';
import { bookedPayment } from '#shared/tesvik/dosya/payments.ts';
import { isContracted, paymentKindOf } from '#shared/tesvik/tubitak/codes.ts';
import { valueKey } from '#shared/text/folding.ts';
import { findById, type NewRecord, saveWithHistory } from '../../db/history/save.ts';
import {
  destekExpenses,
  tkdBudgetLines,
  tkdClaimLines,
  tkdClaims,
  tkdPayments,
  tkdPeriods,
} from '../../db/schema/index.ts';
import { bookedItems } from '../../db/stores/nakit/cashflow-items.ts';
import {
  listTkdBudgetLines,
  listTkdClaims,
  listTkdPeriods,
  type TkdBudgetLineRow,
  type TkdClaimLineRow,
  type TkdClaimRow,
  type TkdFileRow,
  type TkdPaymentRow,
  type TkdPeriodRow,
} from '../../db/stores/tesvik/tubitak/records.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, type Edited, upsert } from '../../router/records.ts';
import { checkPaidOn } from '../dosya/open-file.ts';
import { documentsOf, expenseClassesOf, pickVersion } from '../dosya/program-context.ts';
import { followChange, followTkdPayment } from './cash.ts';
import { openFile } from './files.ts';
import { isSubmitted } from './state.ts';

/**
 * Ties the helpers below to one table, so that a parent check reads fields which that table really
 * has.
 */
type Row<T extends CompanyRecordTable> = T['$inferSelect'];

/**
 * What edited and save need to know of a table. The noun opens the Turkish messages of errors and
 * history, as in "Bütçe satırı eklendi".
 */
interface Kind<T extends CompanyRecordTable> {
  table: T;
  noun: string;
  /** The fields that the audit trail shows. */
  audited: readonly (keyof Row<T>)[];
}

/** The record that a save corrects, which must stand under the same parent. */
function edited<T extends CompanyRecordTable>(
  ctx: HandlerContext,
  { table, noun }: Kind<T>,
  { id, companyId }: Edited & { companyId: string },
  isOfParent: (row: Row<T>) => boolean,
  parent = 'dosyaya',
): Row<T> | null {
  // Without an id the save adds a new record. There is nothing to check then, and the null tells
  // savePeriod and savePayment that no earlier state exists.
  if (!id) return null;
  const row = requireOwned(ctx, table, { id, companyId }, noun);
  // The stored row is tested against the parent that the input names, so a correction can't carry
  // a record from one file or claim to another.
  if (!isOfParent(row)) throw fieldError('id', `${noun} bu ${parent} ait değil.`);
  if (row.status !== 'aktif')
    throw fieldError('id', 'Arşivdeki kayıt düzenlenemez. Önce yeniden etkinleştirin.');
  return row;
}

/**
 * The type of fixed asks for the required columns that values lacks, so a caller that forgets one
 * doesn't compile. Here that is companyId, which the callers take out of their values beforehand.
 */
function save<T extends CompanyRecordTable, Values extends Partial<NewRecord<T>>>(
  ctx: HandlerContext,
  { table, noun, audited }: Kind<T>,
  input: Edited & { companyId: string },
  values: Values,
  fixed: Omit<NewRecord<T>, keyof Values>,
  before?: object | null,
): Row<T> {
  const saved = upsert(ctx, table, input, values, fixed, {
    created: `${noun} eklendi`,
    updated: `${noun} güncellendi`,
  });
  // Without an earlier state the spread adds no before key at all. After comes from the saved row,
  // not from the input.
  auditRecord(ctx, {
    table: getTableName(table),
    id: saved.id,
    companyId: input.companyId,
    ...(before && { before }),
    after: Object.fromEntries(audited.map((field) => [field, saved[field]])),
  });
  return saved;
}

/**
 * Narrows a list to the active records of one file. The clash checks below therefore pass over
 * archived rows, whose numbers can be given again.
 */
const ofFile = ({ companyId, id }: Pick<TkdFileRow, 'companyId' | 'id'>) => ({
  companyIds: [companyId],
  fileIds: [id],
  statuses: ['aktif'] as const,
});

/** Classes come from the programme; one that names none takes any. */
function checkExpenseClass({ db }: HandlerContext, file: TkdFileRow, expenseClass: string): void {
  const classes = expenseClassesOf(pickVersion(db, file.versionId));
  // The class must be spelled as the programme spells it, whereas checkBudgetClash compares folded
  // keys.
  if (classes.length && !classes.includes(expenseClass))
    throw fieldError(
      'expenseClass',
      `Gider sınıfı programdan gelir; geçerli sınıflar: ${classes.join('; ')}.`,
    );
}

/**
 * A record that is still to be added has no id. In the clash checks it then differs from each
 * stored row and is compared with all of them.
 */
type Unsaved<T, Keys extends keyof T> = Pick<T, Keys> & { id?: string | undefined };

export function checkBudgetClash(
  { db }: HandlerContext,
  file: TkdFileRow,
  { id, revisionNo, expenseClass }: Unsaved<TkdBudgetLineRow, 'revisionNo' | 'expenseClass'>,
): void {
  // The id keeps a line from clashing with itself when it is corrected. The same class may stand
  // in revision 0 and again in revision 1, but not twice in one of them.
  const isTaken = listTkdBudgetLines(db, ofFile(file)).some(
    (other) =>
      other.id !== id &&
      other.revisionNo === revisionNo &&
      valueKey(other.expenseClass) === valueKey(expenseClass),
  );
  if (isTaken)
    throw fieldError(
      'expenseClass',
      'Bu revizyonda bu gider sınıfı için satır zaten var; mevcut satırı düzenleyin.',
    );
}

/** Of a period with one recorded day nothing more is known than that this day is in it. */
const knownDays = ({ startOn, endOn }: { startOn?: string | null; endOn?: string | null }): Span | null =>
  startOn || endOn ? { from: startOn || endOn, to: endOn || startOn } : null;

export function checkPeriodClash(
  { db }: HandlerContext,
  file: TkdFileRow,
  period: Unsaved<TkdPeriodRow, 'periodNo'> & { startOn?: string | null; endOn?: string | null },
): void {
  const others = listTkdPeriods(db, ofFile(file)).filter(({ id }) => id !== period.id);
  if (others.some(({ periodNo }) => periodNo === period.periodNo))
    throw fieldError('periodNo', 'Bu dönem numarası bu dosyada zaten var.');
  // A period known only to end on 2026-02-28 counts as that single day, so one from 2026-02-28 to
  // 2026-08-31 meets it. A period without days of its own skips this test, and another without
  // days stands in as NEVER.
  const own = knownDays(period);
  const shared = own && others.find((other) => meets(own, knownDays(other) ?? NEVER));
  if (shared)
    throw fieldError(
      'startOn',
      `Bu dönem ${shared.periodNo}. dönemle aynı günleri kapsıyor; dönemlerin başlangıç ve bitiş tarihlerini düzeltin.`,
    );
}

export function checkClaimClash(
  { db }: HandlerContext,
  file: TkdFileRow,
  { id, claimNo }: Unsaved<TkdClaimRow, 'claimNo'>,
): void {
  if (listTkdClaims(db, ofFile(file)).some((other) => other.id !== id && other.claimNo === claimNo))
    throw fieldError('claimNo', 'Bu talep numarası bu dosyada zaten var.');
}

export function checkContracted(file: TkdFileRow, message: string): void {
  // The caller brings the message, since claims and payments explain the same refusal in different
  // words.
  if (!isContracted(file)) throw fieldError('fileId', message);
}
export const CLAIM_NEEDS_CONTRACT =
  'Destek talebi yalnız sözleşmeli dosyaya eklenebilir; dosyanın aşamasını sözleşme ve sonrası olarak güncelleyin.';
export const PAYMENT_NEEDS_CONTRACT = 'Ödeme kaydı yalnız sözleşmeli dosyaya eklenebilir.';

const BUDGET: Kind<typeof tkdBudgetLines> = {
  table: tkdBudgetLines,
  noun: 'Bütçe satırı',
  audited: ['revisionNo', 'expenseClass'],
};

export function saveBudgetLine(input: InputOf<typeof tkdButceKaydet>, ctx: HandlerContext): TkdBudgetLineRow {
  // The id and version are left out of the values because upsert takes them from the input. FileId
  // stays in, as it is a column of the line.
  const { companyId, id: _id, version: _version, ...values } = input;
  const file = openFile(ctx, companyId, values.fileId);
  checkExpenseClass(ctx, file, values.expenseClass);
  checkBudgetClash(ctx, file, input);
  // Called for its checks alone; a budget line needs nothing of its earlier state.
  edited(ctx, BUDGET, input, ({ fileId }) => fileId === file.id);
  return save(ctx, BUDGET, input, values, { companyId });
}

const PERIOD: Kind<typeof tkdPeriods> = {
  table: tkdPeriods,
  noun: 'Rapor dönemi',
  audited: ['periodNo', 'reportStatus'],
};

export function savePeriod(input: InputOf<typeof tkdDonemKaydet>, ctx: HandlerContext): TkdPeriodRow {
  const { companyId, id: _id, version: _version, ...values } = input;
  const file = openFile(ctx, companyId, values.fileId);
  const before = edited(ctx, PERIOD, input, ({ fileId }) => fileId === file.id);
  const { id, periodNo, startOn, endOn } = input;
  // Whoever only notes that a report was sent needn't settle its days first.
  const sameDays = before?.startOn === startOn && before.endOn === endOn;
  // With unchanged days just the id and number are handed over. The test for shared days then
  // finds none and falls away, while the number is still compared.
  checkPeriodClash(ctx, file, sameDays ? { id, periodNo } : input);
  return save(ctx, PERIOD, input, values, { companyId });
}

/**
 * Goes into reportTemplateVersion itself when no template is found, so the draft is recorded all
 * the same.
 */
const NO_TEMPLATE = 'Şablon sürümü katalogda yok; güncel şablonu kurumun sayfasından kontrol edin';

/** Notes that a draft was prepared, and after which template. */
export function draftReport(
  { companyId, id, version }: InputOf<typeof tkdTaslakHazirla>,
  ctx: HandlerContext,
): TkdPeriodRow {
  const period = requireOwned(ctx, tkdPeriods, { id, companyId }, PERIOD.noun);
  // The input names the period and not its file, so the file comes from the stored row, once the
  // period is known to belong to the company.
  const file = openFile(ctx, companyId, period.fileId);
  if (period.status !== 'aktif')
    throw fieldError('id', 'Arşivdeki kayıt düzenlenemez. Önce yeniden etkinleştirin.');
  // The write below sets "taslak" whatever stood there before. This check and the next are what
  // keep a sent, signed or waiting report from falling back to a draft.
  if (isSubmitted(period))
    throw fieldError(
      'id',
      'Bu dönemin raporu zaten kuruma gönderilmiş görünüyor; taslak durumuna geri alınmaz.',
    );
  if (period.reportStatus === 'imza_bekliyor' || period.reportStatus === 'imzali')
    throw fieldError('id', 'Rapor imza aşamasında; yeniden taslak hazırlamak için önce durumu değiştirin.');
  // Takes the first document for the period report that names a template version; entries without
  // one are passed over.
  const template = documentsOf(ctx.db, pickVersion(ctx.db, file.versionId)).find(
    ({ phase, templateVersion }) => phase === 'donem_raporu' && templateVersion,
  );
  // Only the fields of the draft are written, so the number and days of the period stay as they
  // are. The version is the caller's, not that of the row read above.
  const saved = saveWithHistory(
    tkdPeriods,
    {
      id,
      version,
      reportStatus: 'taslak',
      draftGeneratedOn: todayOf(ctx),
      reportTemplateVersion: template?.templateVersion ?? NO_TEMPLATE,
    },
    ctx.repo,
    'Dönem raporu için hazırlık / taslak kaydı açıldı',
  );
  // This path doesn't go through save, so it writes its own audit entry, with the status before
  // and after.
  auditRecord(ctx, {
    table: 'tkd_periods',
    id,
    companyId,
    before: { reportStatus: period.reportStatus },
    after: { reportStatus: saved.reportStatus },
  });
  return saved;
}

const CLAIM: Kind<typeof tkdClaims> = {
  table: tkdClaims,
  noun: 'Destek talebi',
  audited: ['claimNo', 'claimStatus', 'entitledMinor'],
};

export function saveClaim(input: InputOf<typeof tkdTalepKaydet>, ctx: HandlerContext): TkdClaimRow {
  const { companyId, id: _id, version: _version, ...values } = input;
  const { fileId, periodId } = values;
  const file = openFile(ctx, companyId, fileId);
  // An id that finds no period yields undefined here, which differs from fileId too, so an unknown
  // period gets the same error as one of another file.
  if (periodId && findById(ctx, tkdPeriods, periodId)?.fileId !== fileId)
    throw fieldError('periodId', 'Rapor dönemi bu dosyaya ait değil.');
  checkClaimClash(ctx, file, input);
  edited(ctx, CLAIM, input, (claim) => claim.fileId === fileId);
  // Holds for corrections as well: a claim can't be changed either while its file isn't
  // contracted.
  checkContracted(file, CLAIM_NEEDS_CONTRACT);
  // The save is handed over as a function because it can move items of the cash plan. Once a claim
  // gets its decisionRef, for example, the planned collection turns from "olasi" to "kesin".
  return followChange(ctx, file, () => save(ctx, CLAIM, input, values, { companyId }));
}

const CLAIM_LINE: Kind<typeof tkdClaimLines> = {
  table: tkdClaimLines,
  noun: 'Talep satırı',
  audited: ['claimId', 'expenseClass', 'amountMinor'],
};

/** The claim under which a line stands, with its file. */
function openClaim(ctx: HandlerContext, companyId: string, claimId: string): TkdFileRow {
  // The line names only its claim. Ownership is settled on the claim first, then its file is
  // opened, and only then does the claim's own status count.
  const claim = requireOwned(ctx, tkdClaims, { id: claimId, companyId }, CLAIM.noun);
  const file = openFile(ctx, companyId, claim.fileId);
  if (claim.status !== 'aktif') throw fieldError('claimId', 'Arşivdeki talebe satır eklenemez.');
  return file;
}

export function saveClaimLine(
  input: InputOf<typeof tkdTalepSatiriKaydet>,
  ctx: HandlerContext,
): TkdClaimLineRow {
  const { companyId, id: _id, version: _version, ...values } = input;
  const { claimId, expenseClass, expenseId } = values;
  const file = openClaim(ctx, companyId, claimId);
  checkExpenseClass(ctx, file, expenseClass);
  const expense = expenseId ? findById(ctx, destekExpenses, expenseId) : undefined;
  // An unknown expense fails on the first comparison, since undefined is no companyId. Behind the
  // "or" the expense is therefore known to exist.
  if (expenseId && (expense?.companyId !== companyId || expense.projectId !== file.projectId))
    throw fieldError('expenseId', 'Gider kaydı bu projeye ait değil.');
  // The parent of a line is its claim, so it can't move to another claim, even one of the same
  // file. "talebe" puts that into the message.
  edited(ctx, CLAIM_LINE, input, (line) => line.claimId === claimId, 'talebe');
  return save(ctx, CLAIM_LINE, input, values, { companyId });
}

const PAYMENT: Kind<typeof tkdPayments> = {
  table: tkdPayments,
  noun: 'Ödeme kaydı',
  audited: ['kind', 'state', 'amountMinor'],
};

export function savePayment(input: InputOf<typeof tkdOdemeKaydet>, ctx: HandlerContext): TkdPaymentRow {
  const { companyId, id: _id, version: _version, direction: chosen, ...values } = input;
  const { fileId, claimId } = values;
  const file = openFile(ctx, companyId, fileId);
  const kind = paymentKindOf(values.kind);
  if (!kind) throw fieldError('kind', 'Ödeme türü tanınmıyor.');
  // Without a chosen direction the first one of the kind applies: "avans_mahsubu" becomes
  // "nakitsiz", while "giris" is refused for it.
  const direction = chosen ?? kind.directions[0];
  if (!kind.directions.includes(direction))
    throw fieldError('direction', `"${kind.label}" kaydı bu yönde olamaz; yönü boş bırakın.`);
  if (claimId && findById(ctx, tkdClaims, claimId)?.fileId !== fileId)
    throw fieldError('claimId', 'Destek talebi bu dosyaya ait değil.');
  checkContracted(file, PAYMENT_NEEDS_CONTRACT);
  const before = edited(ctx, PAYMENT, input, (payment) => payment.fileId === fileId);
  // Taken from the stored row before the save and passed on for the audit entry; a new payment has
  // none.
  const told = before && { state: before.state, amountMinor: before.amountMinor };
  // The cash plan can say something else of a payment than its row does: a row of 88.000,00 may
  // belong to an item that was settled with 80.000,00. Both views go into storedUnlessChanged
  // together with the input.
  const booked =
    before && bookedPayment(before, bookedItems(ctx.db, [before.cashflowItemId]).get(before.cashflowItemId));
  const { state, amountMinor, paidOn } =
    before && booked ? storedUnlessChanged(values, before, booked) : values;
  // Tests the state that will be stored, which needn't be the one in the input. A day of payment
  // after today is refused.
  if (state === 'gerceklesti') checkPaidOn(ctx, paidOn);
  // The settled direction, state, amount and day stand after the spread and so win over what the
  // input said.
  const saved = save(
    ctx,
    PAYMENT,
    input,
    { ...values, direction, state, amountMinor, paidOn },
    { companyId },
    told,
  );
  // Comes after the save because the planned item is brought in line with the stored row. The row
  // as it was before goes along, or null for a new payment.
  followTkdPayment(ctx, file, before, saved);
  return saved;
}
