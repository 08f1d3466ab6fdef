// The saves of technopark projects, and of what is decided about their revenues and expenses.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  teknokentGelirDegerlendir,
  teknokentGiderAtfet,
  teknokentHavuzKaydet,
  teknokentHesapKaydet,
} from '#shared/contracts/tesvik/teknokent/calculations.ts';
import type {
  teknokentFaaliyetKaydet,
  teknokentFikriHakKaydet,
  teknokentKabulKaydet,
  teknokentOlayEkle,
} from '#shared/contracts/tesvik/teknokent/projects.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type KeyFields, validateKey } from '#shared/tesvik/teknokent/keys.ts';
import { applyTgbEvent, factsOf } from '#shared/tesvik/teknokent/lifecycle.ts';
import type { TgbTreatment } from '#shared/tesvik/teknokent/records.ts';
import { isSameZone, plannedEndOf } from '#shared/tesvik/teknokent/window.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import {
  destekExpenses,
  destekProjects,
  destekRevenues,
  destekWorkplaces,
  tgbActivities,
  tgbCalculations,
  tgbEvents,
  tgbExpenseAttributions,
  tgbIpRights,
  tgbPoolLines,
  tgbRegistrations,
  tgbRevenueAssessments,
} from '../../db/schema/index.ts';
import {
  findActiveAssessment,
  findActiveAttribution,
  findActiveTgbRegistration,
  listTgbEvents,
  zoneReader,
} from '../../db/stores/tesvik/teknokent/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { assertCanCreate, auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { CompanyRecordTable, Edited } from '../../router/records.ts';
import { edited, type Kind, type Row, save } from '../record-kind.ts';
import { registeredProject, returnDueReader, scopeOf } from './project.ts';

/** The record that a save corrects. It stays with the record that the field names. */
function editedOf<T extends CompanyRecordTable, Field extends string & keyof Row<T>>(
  ctx: HandlerContext,
  kind: Kind<T>,
  input: Edited & { companyId: string } & Readonly<Record<Field, string>>,
  field: Field,
  message: string,
): Row<T> | null {
  // Null stands for a new record, which has nothing to compare yet.
  const current = edited(ctx, kind, input);
  // The callers check the project, revenue, expense or file named in the input. Without this
  // comparison a correction could pass those checks with one parent and move a record away from
  // another.
  if (current && current[field] !== input[field]) throw fieldError(field, message);
  return current;
}

const REGISTRATION: Kind<typeof tgbRegistrations> = {
  table: tgbRegistrations,
  noun: 'TGB kaydı',
  reasons: { created: 'TGB kaydı açıldı', updated: 'TGB kaydı güncellendi' },
  before: ['zoneName', 'stage'],
  after: ['zoneName', 'stage'],
};

function checkRegistrationWorkplace(
  { db }: Pick<HandlerContext, 'db'>,
  { companyId, workplaceId }: { companyId: string; workplaceId: string | null },
  before: { workplaceId: string | null } | null,
): void {
  // An unchanged workplace isn't checked again; otherwise a registration could no longer be
  // corrected once its workplace was archived.
  if (!workplaceId || workplaceId === before?.workplaceId) return;
  const workplace = findById({ db }, destekWorkplaces, workplaceId);
  if (workplace?.companyId !== companyId || workplace.status !== 'aktif')
    throw fieldError('workplaceId', 'İşyeri / şube bulunamadı ya da arşivde.');
}

/**
 * Shared by two refusals of saveRegistration: opening a second registration, and turning an
 * existing one into that of another zone.
 */
const HOW_TO_MOVE =
  'Proje başka bölgeye geçtiyse bu kayda çıkış olayını ekleyip arşive alın, sonra yeni bölgenin kaydını açın.';

/** A mistyped zone keeps its days; another zone with a later start is a move. */
const movesZone = (
  before: Row<typeof tgbRegistrations>,
  after: { zoneName: string; startDate: string | null },
): boolean => {
  // The acceptance date stands in where no start date was recorded.
  const began = before.startDate ?? before.acceptanceDate;
  // All conditions must hold. For a project accepted on 2023-03-01 without a start date, another
  // zone with a start of 2024-01-10 is a move. The same zone change with a start of 2023-03-01, or
  // with none, passes as a corrected name. Before acceptance the zone can be changed freely. The
  // dates are compared as text, which needs the year first, then month and day.
  return Boolean(
    before.acceptanceDate &&
      began &&
      after.startDate &&
      after.startDate > began &&
      !isSameZone(before, after),
  );
};

/**
 * Keeps a project to one active registration and a registration to its zone. All checks run before
 * the save, so a refusal leaves the records as they were.
 */
export function saveRegistration(input: InputOf<typeof teknokentKabulKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, projectId, applicationRef, ...fields } = input;
  requireActiveCompany(ctx, companyId);
  // The project must belong to the company and be in use, even when an existing registration is
  // only corrected.
  const project = requireOwned(ctx, destekProjects, { id: projectId, companyId }, 'Proje');
  if (project.status !== 'aktif') throw fieldError('projectId', 'Arşivdeki projeye TGB kaydı açılamaz.');
  const current = editedOf(ctx, REGISTRATION, input, 'projectId', 'TGB kaydının projesi değiştirilemez.');
  // Only a new registration looks for another one; for a correction the search could find the very
  // record being edited.
  const other = current ? undefined : findActiveTgbRegistration(ctx.db, projectId);
  if (other)
    throw fieldError(
      'projectId',
      other.stage === 'cikti'
        ? 'Bu projenin zaten bir TGB kaydı var. Proje başka bölgeye geçtiyse çıkılan bölgenin kaydını arşive alıp yenisini açın; çıkıştan önceki gelirler eski kayda göre değerlendirilir.'
        : `Bu projenin zaten bir TGB kaydı var. Mevcut kaydı açıp güncelleyin. ${HOW_TO_MOVE}`,
    );
  // Revenues are judged by the registration of their day. Overwriting the zone of an accepted
  // project would put its earlier revenues under the new zone, hence the refusal.
  if (current && movesZone(current, fields))
    throw fieldError(
      'zoneName',
      `Proje “${current.zoneName}” bölgesinde kabul edilmiş; bu kayıt oradaki istisnayı ve raporları taşır. ${HOW_TO_MOVE}`,
    );
  checkRegistrationWorkplace(ctx, input, current);
  // An application reference that is absent or null leaves the stored one as it is, and a new
  // record without one gets null.
  const values = { ...fields, applicationRef: applicationRef ?? current?.applicationRef ?? null };
  return save(ctx, REGISTRATION, current, { id, version }, values, { companyId, projectId });
}

/**
 * Moves a registration through its life cycle. The event is kept as a row of its own, while the
 * registration takes over the resulting stage and the facts that follow from the event. The caller
 * gets both rows, with warnings that didn't stop the save.
 */
export function addEvent(
  input: InputOf<typeof teknokentOlayEkle>,
  ctx: HandlerContext,
): ResultOf<typeof teknokentOlayEkle> {
  const { companyId, registrationId, version, ...event } = input;
  requireActiveCompany(ctx, companyId);
  assertCanCreate(ctx);
  const current = requireOwned(ctx, tgbRegistrations, { id: registrationId, companyId }, 'TGB kaydı');
  if (current.status !== 'aktif')
    throw new ZvError('DOGRULAMA', 'Arşivdeki TGB kaydına olay eklenemez. Önce yeniden etkinleştirin.');
  // The earlier events, the present stage and the planned end together decide whether the event is
  // allowed. applyTgbEvent either refuses with a message or gives the next stage, and nothing is
  // written before its answer.
  const history = listTgbEvents(ctx.db, [registrationId]);
  const outcome = applyTgbEvent(current.stage, history, event, plannedEndOf(current));
  if (!outcome.ok) throw new ZvError('DOGRULAMA', outcome.message);
  const { stage, warnings } = outcome;
  // The version is the one the caller read, not the one just loaded. Taking it from the loaded row
  // would hide that somebody else changed the registration in between.
  const registration = saveWithHistory(
    tgbRegistrations,
    { id: registrationId, version, stage, ...factsOf(event) },
    ctx.repo,
    `Yaşam döngüsü olayı: ${event.kind}`,
  );
  // A referee's result is kept only for a referee event and a new end date only for an extension.
  // For other kinds both are set to null, so that leftover input doesn't end up in the history.
  const saved = saveWithHistory(
    tgbEvents,
    {
      ...event,
      refereeResult: event.kind === 'hakem_sonucu' ? event.refereeResult : null,
      newEndDate: event.kind === 'uzatma' ? event.newEndDate : null,
      companyId,
      registrationId,
    },
    ctx.repo,
    'Yaşam döngüsü olayı eklendi',
  );
  // Logged under the registration, not under the event, because the change of stage is what the
  // entry tells.
  auditRecord(ctx, {
    table: 'tgb_registrations',
    id: registrationId,
    companyId,
    action: `olay:${event.kind}`,
    before: { stage: current.stage },
    after: { stage, eventDate: event.eventDate, ref: event.ref },
  });
  return { registration, event: saved, warnings };
}

const ACTIVITY: Kind<typeof tgbActivities> = {
  table: tgbActivities,
  noun: 'Faaliyet',
  reasons: { created: 'Onaylı faaliyet eklendi', updated: 'Onaylı faaliyet güncellendi' },
  before: ['name'],
  after: ['name', 'kind'],
};

export function saveActivity(input: InputOf<typeof teknokentFaaliyetKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, projectId, ...values } = input;
  requireActiveCompany(ctx, companyId);
  // Called only for its refusals; the rows it returns aren't needed. It holds for corrections too,
  // so the activities of an archived or unregistered project can't be edited here.
  registeredProject(ctx, companyId, projectId);
  const current = editedOf(ctx, ACTIVITY, input, 'projectId', 'Faaliyetin projesi değiştirilemez.');
  return save(ctx, ACTIVITY, current, { id, version }, values, { companyId, projectId });
}

const IP_RIGHT: Kind<typeof tgbIpRights> = {
  table: tgbIpRights,
  noun: 'Fikrî hak',
  reasons: { created: 'Fikrî hak eklendi', updated: 'Fikrî hak güncellendi' },
  before: ['ipStatus'],
  after: ['ipStatus', 'rightType'],
};

export function saveIpRight(input: InputOf<typeof teknokentFikriHakKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, projectId, ...values } = input;
  const { qualifiedExpenseMinor: qualified, totalExpenseMinor: total } = values;
  requireActiveCompany(ctx, companyId);
  registeredProject(ctx, companyId, projectId);
  const current = editedOf(ctx, IP_RIGHT, input, 'projectId', 'Hakkın projesi değiştirilemez.');
  // The limit applies only when both amounts are known; a missing one is accepted, so that a right
  // can be saved before its expenses are settled. Equal amounts pass: 400 of 400 is fine, 401 of
  // 400 is refused.
  if (qualified !== null && total !== null && qualified > total)
    throw fieldError('qualifiedExpenseMinor', 'Nitelikli harcama, toplam harcamayı aşamaz.');
  return save(ctx, IP_RIGHT, current, { id, version }, values, { companyId, projectId });
}

const ASSESSMENT: Kind<typeof tgbRevenueAssessments> = {
  table: tgbRevenueAssessments,
  noun: 'Değerlendirme',
  reasons: {
    created: 'Gelir kapsamı değerlendirildi',
    updated: 'Gelir kapsam değerlendirmesi güncellendi',
  },
  before: ['place', 'approvedScope'],
  after: ['incomeClass'],
};

export function openRevenue(ctx: HandlerContext, companyId: string, revenueId: string) {
  const revenue = requireOwned(ctx, destekRevenues, { id: revenueId, companyId }, 'Gelir');
  // An archived revenue takes neither a new assessment nor a correction of an old one.
  if (revenue.status !== 'aktif') throw fieldError('revenueId', 'Arşivdeki gelir satırı değerlendirilemez.');
  return revenue;
}

interface Links {
  activityId: string | null;
  ipRightId: string | null;
}

/** The activity and the right of which a revenue comes; they are the project's own. */
export function revenueLinks(ctx: HandlerContext, projectId: string, { activityId, ipRightId }: Links) {
  const activity = activityId ? findById(ctx, tgbActivities, activityId) : null;
  if (activityId && (activity?.projectId !== projectId || activity.status !== 'aktif'))
    throw fieldError('activityId', 'Faaliyet bu projeye ait değil ya da arşivde.');
  const ip = ipRightId ? findById(ctx, tgbIpRights, ipRightId) : null;
  if (ipRightId && (ip?.projectId !== projectId || ip.status !== 'aktif'))
    throw fieldError('ipRightId', 'Fikrî hak bu projeye ait değil ya da arşivde.');
  return { activity, ip };
}

/**
 * Judges a revenue and saves the assessment with the outcome. The judgement runs on the values
 * being saved, not on the stored ones, so each correction is judged anew.
 */
export function assessRevenue(
  input: InputOf<typeof teknokentGelirDegerlendir>,
  ctx: HandlerContext,
): ResultOf<typeof teknokentGelirDegerlendir> {
  const { id, version, companyId, revenueId, ...values } = input;
  requireActiveCompany(ctx, companyId);
  const revenue = openRevenue(ctx, companyId, revenueId);
  // The project is read from the revenue instead of the input, so an assessment can't end up under
  // another project than its revenue.
  const { projectId } = revenue;
  // The project needs an active registration now, even if the revenue dates from an earlier one.
  const { registration } = registeredProject(ctx, companyId, projectId);
  const registrationOf = zoneReader(ctx.db, { companyIds: [companyId], projectIds: [projectId] });
  const current = editedOf(ctx, ASSESSMENT, input, 'revenueId', 'Değerlendirmenin geliri değiştirilemez.');
  // A revenue has one active assessment at most. Corrections skip the search, since it could find
  // the assessment being edited.
  if (!current && findActiveAssessment(ctx.db, revenueId))
    throw fieldError(
      'revenueId',
      'Bu gelir satırı zaten değerlendirilmiş. Mevcut değerlendirmeyi açıp güncelleyin.',
    );
  // The registration of the revenue's day comes first, and the active one only steps in when that
  // day has none. A project that moved from one zone to another in June thus has its March revenue
  // judged by the old zone. scopeReader has no such fallback and leaves a line of that kind
  // without a result.
  const result = scopeOf(revenue, values, {
    registration: registrationOf(projectId, revenue.revenueDate) ?? registration,
    returnDueOn: returnDueReader(ctx.db)(companyId, revenue.revenueDate),
    ...revenueLinks(ctx, projectId, values),
  });
  // Kept apart from the editable values: these ids tie the assessment to its revenue and don't
  // change with a correction.
  const fixed = { companyId, projectId, revenueId };
  const { outcome } = result;
  // Only the outcome is passed on to be saved with the assessment. The full result goes back to
  // the caller, and lists work it out again through scopeReader.
  return {
    assessment: save(ctx, ASSESSMENT, current, { id, version }, values, fixed, { outcome }),
    result,
  };
}

const ATTRIBUTION: Kind<typeof tgbExpenseAttributions> = {
  table: tgbExpenseAttributions,
  noun: 'Atıf',
  reasons: { created: 'Gider atfedildi', updated: 'Gider atfı güncellendi' },
  before: ['treatment'],
  after: ['treatment', 'costClass'],
};

/**
 * Hands back the expense because its project decides where the attribution belongs.
 */
export function openAttributedExpense(ctx: HandlerContext, companyId: string, expenseId: string) {
  const expense = requireOwned(ctx, destekExpenses, { id: expenseId, companyId }, 'Gider');
  if (expense.status !== 'aktif') throw fieldError('expenseId', 'Arşivdeki gider satırı atfedilemez.');
  return expense;
}

/** Only a shared cost has a key, and it can't do without one. */
function withKey<Values extends KeyFields & { treatment: TgbTreatment }>(values: Values): Values {
  // Key fields sent along with another treatment are cleared, not refused. If a cost changes from
  // shared to another treatment, its old key therefore doesn't stay behind in the record.
  if (values.treatment !== 'ortak')
    return { ...values, keyKind: null, keyNumerator: null, keyDenominator: null, keyRationale: null };
  // Whatever part of the key is at fault, the message is shown at the numerator.
  const checked = validateKey(values);
  if (!checked.ok) throw fieldError('keyNumerator', checked.message);
  return values;
}

/**
 * Works like assessRevenue, with the expense naming the project, but judges nothing: the treatment
 * is saved as the user chose it, once its key is in order.
 */
export function attributeExpense(input: InputOf<typeof teknokentGiderAtfet>, ctx: HandlerContext) {
  const { id, version, companyId, expenseId, ...values } = input;
  requireActiveCompany(ctx, companyId);
  const { projectId } = openAttributedExpense(ctx, companyId, expenseId);
  registeredProject(ctx, companyId, projectId);
  const current = editedOf(ctx, ATTRIBUTION, input, 'expenseId', 'Atfın gideri değiştirilemez.');
  // A second active attribution could bring the same cost in twice, so a new one is refused while
  // another stands.
  if (!current && findActiveAttribution(ctx.db, expenseId))
    throw fieldError('expenseId', 'Bu gider zaten atfedilmiş. Mevcut atfı açıp güncelleyin.');
  const fixed = { companyId, projectId, expenseId };
  // withKey runs before save is entered, so a bad key stops the attribution before anything is
  // written.
  return save(ctx, ATTRIBUTION, current, { id, version }, withKey(values), fixed);
}

const CALCULATION: Kind<typeof tgbCalculations> = {
  table: tgbCalculations,
  noun: 'Hesap dosyası',
  reasons: { created: 'İstisna hesap dosyası açıldı', updated: 'İstisna hesap dosyası güncellendi' },
  before: ['periodFrom', 'periodTo'],
  after: ['periodFrom', 'periodTo'],
};

/**
 * A calculation file belongs to a company and not to a project, so there is no parent field to
 * hold fast and edited is enough. Its period isn't compared with other files here.
 */
export function saveCalculation(input: InputOf<typeof teknokentHesapKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, ...values } = input;
  requireActiveCompany(ctx, companyId);
  const current = edited(ctx, CALCULATION, input);
  return save(ctx, CALCULATION, current, { id, version }, values, { companyId });
}

const POOL_LINE: Kind<typeof tgbPoolLines> = {
  table: tgbPoolLines,
  noun: 'Havuz kalemi',
  reasons: { created: 'Ortak gider kalemi eklendi', updated: 'Ortak gider kalemi güncellendi' },
  before: ['amountMinor'],
  after: ['amountMinor', 'treatment'],
};

/**
 * An archived file takes no lines, neither new ones nor corrections, as savePoolLine comes through
 * here for both.
 */
export function openCalculation(ctx: HandlerContext, companyId: string, calculationId: string) {
  const file = requireOwned(ctx, tgbCalculations, { id: calculationId, companyId }, 'Hesap dosyası');
  if (file.status !== 'aktif')
    throw fieldError('calculationId', 'Arşivdeki hesap dosyasına kalem eklenemez.');
  return file;
}

/**
 * Saves a cost of the whole company, which has no project and hangs on a calculation file instead.
 * Its key follows the same rule as that of an attributed expense. Such lines matter beyond their
 * own file: filesWithin leaves a file that has them aside when it reaches past the range asked
 * for, because these costs carry no dates to cut by.
 */
export function savePoolLine(input: InputOf<typeof teknokentHavuzKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, calculationId, ...values } = input;
  requireActiveCompany(ctx, companyId);
  openCalculation(ctx, companyId, calculationId);
  const current = editedOf(ctx, POOL_LINE, input, 'calculationId', 'Kalemin hesap dosyası değiştirilemez.');
  return save(ctx, POOL_LINE, current, { id, version }, withKey(values), { companyId, calculationId });
}
