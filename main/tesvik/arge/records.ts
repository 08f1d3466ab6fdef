// The saves of all records of the R&D and design deduction.
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  argeIndMerkezKaydet,
  argeIndMerkezOlayKaydet,
  argeIndMerkezPersonelAl,
  argeIndMerkezPersonelKaydet,
} from '#shared/contracts/tesvik/arge/centers.ts';
import type {
  argeIndGiderSinifiKaydet,
  argeIndHibeEtkisiKaydet,
} from '#shared/contracts/tesvik/arge/expenses.ts';
import type { argeIndDonemKaydet, argeIndGostergeKaydet } from '#shared/contracts/tesvik/arge/periods.ts';
import type { argeIndProjeBagiKaydet, argeIndSiparisKaydet } from '#shared/contracts/tesvik/arge/projects.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { refusedDays } from '#shared/sirket/periods/refused-days.ts';
import { contains, monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import {
  argeIndCenterEvents,
  argeIndCenterStaff,
  argeIndCenters,
  argeIndExpenseClasses,
  argeIndGrantEffects,
  argeIndIndicators,
  argeIndOrders,
  argeIndPeriods,
  argeIndProjectLinks,
} from '../../db/schema/index.ts';
import { namedFiscalYear, periodsOfFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import {
  type ArgePeriodRow,
  findActiveArgeIndLink,
  findActiveExpenseClass,
  findActiveGrantEffect,
  findTwinCenter,
  listArgeIndIndicators,
  listArgeIndPeriods,
} from '../../db/stores/tesvik/arge/records.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import { openProject } from '../destek/refs.ts';
import { edited, type Kind, type Row, save } from '../record-kind.ts';
import { centerDto, periodDto } from './dto.ts';
import { knownStaff } from './known-staff.ts';
import {
  checkLinkPath,
  checkOrderParties,
  checkWorkplace,
  openAllocation,
  openCenter,
  openExpense,
} from './references.ts';

/**
 * Each record kind below has one such description, and edited and save work from it; the save
 * function beside it adds the checks that are the kind's own.
 */
const CENTER: Kind<typeof argeIndCenters> = {
  table: argeIndCenters,
  noun: 'Merkez',
  reasons: { created: 'Merkez dosyası eklendi', updated: 'Merkez dosyası güncellendi' },
  before: ['filePhase', 'name'],
  after: ['filePhase', 'name', 'centerKind'],
};

/**
 * The company is checked first, then the stored row, and the workplace and name before anything is
 * written. A new centre has no current row, so the archive check passes it by.
 */
export function saveCenter(input: InputOf<typeof argeIndMerkezKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, minimumRoles, ...fields } = input;
  requireActiveCompany(ctx, companyId);
  const current = edited(ctx, CENTER, input);
  if (current?.status === 'arsiv')
    throw fieldError('id', 'Arşivdeki merkez düzenlenemez. Önce yeniden etkinleştirin.');
  checkWorkplace(ctx, input, current);
  if (findTwinCenter(ctx.db, input, id))
    throw fieldError('name', `${input.name} adlı bir merkez bu şirkette zaten var.`);
  // The roles are kept in one text, joined by commas: two roles a and b become a,b, and an empty
  // list becomes null instead of an empty text.
  const values = { ...fields, minimumRoles: minimumRoles.join(',') || null };
  return centerDto(save(ctx, CENTER, current, { id, version }, values, { companyId }));
}

const EVENT: Kind<typeof argeIndCenterEvents> = {
  table: argeIndCenterEvents,
  noun: 'Dosya kaydı',
  reasons: { created: 'Dosya kaydı eklendi', updated: 'Dosya kaydı güncellendi' },
  before: ['completed'],
  after: ['eventKind', 'eventDate', 'completed'],
};

/**
 * The centre is opened first, and the stored row is compared by its centerId, so an id that
 * belongs to another centre's entry doesn't pass as this one's.
 */
export function saveCenterEvent(input: InputOf<typeof argeIndMerkezOlayKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, centerId, ...values } = input;
  openCenter(ctx, companyId, centerId);
  const current = edited(ctx, EVENT, input, (row) => row.centerId === centerId);
  return save(ctx, EVENT, current, { id, version }, values, { companyId, centerId });
}

const STAFF: Kind<typeof argeIndCenterStaff> = {
  table: argeIndCenterStaff,
  noun: 'Personel',
  reasons: { created: 'Merkez personeli eklendi', updated: 'Merkez personeli güncellendi' },
  before: ['fte', 'staffRole'],
  after: ['fte', 'staffRole'],
};

/**
 * currentStaff can later show another role or an earlier last day than the row saved here, without
 * changing the row itself.
 */
export function saveCenterStaff(input: InputOf<typeof argeIndMerkezPersonelKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, centerId, ...values } = input;
  openCenter(ctx, companyId, centerId);
  const current = edited(ctx, STAFF, input, (row) => row.centerId === centerId, 'Personel kaydı');
  return save(ctx, STAFF, current, { id, version }, values, { companyId, centerId });
}

/** Counts in the centre whom the research staff's list already knows. */
export function takeKnownStaff(
  { companyId, centerId, fte }: InputOf<typeof argeIndMerkezPersonelAl>,
  ctx: HandlerContext,
) {
  const center = openCenter(ctx, companyId, centerId);
  const known = knownStaff(ctx.db, [companyId], todayOf(ctx))(center);
  if (!known.length)
    throw new ZvError('DOGRULAMA', 'Ar-Ge personeli kayıtlarında bu merkeze alınacak başka görevli yok.');
  // No current row and an empty id pair make each person a new record. Role, education and first
  // day come from knownStaff, while the one fte of the input goes to everybody: four people give
  // four rows with the same share, and added is 4.
  for (const person of known) save(ctx, STAFF, null, {}, { ...person, fte }, { companyId, centerId });
  return { added: known.length };
}

const LINK: Kind<typeof argeIndProjectLinks> = {
  table: argeIndProjectLinks,
  noun: 'Proje bağı',
  reasons: { created: 'Proje yararlanıcı yolu bağlandı', updated: 'Proje yararlanıcı yolu güncellendi' },
  before: ['beneficiaryPath', 'activityKind', 'outcome'],
  after: ['beneficiaryPath', 'activityKind', 'outcome'],
};

/**
 * What a project has spent before it came to a centre stays carried as it was then. A link corrected on the day on which it
 * was written was a mistake.
 */
function keepFormerLink(
  ctx: HandlerContext,
  { id: _, version: _v, ...link }: Row<typeof argeIndProjectLinks>,
): void {
  // updatedAt is a moment, so it is turned into a local day before it is compared. A link last
  // written yesterday leaves an archived copy; one written this morning leaves none.
  if (localDateIso(new Date(link.updatedAt)) === todayOf(ctx)) return;
  // Without id and version the copy becomes a row of its own in the archive, and the live link
  // keeps its id for the save that follows.
  saveWithHistory(argeIndProjectLinks, { ...link, status: 'arsiv' }, ctx.repo, 'Proje başka merkeze geçti');
}

export function saveProjectLink(input: InputOf<typeof argeIndProjeBagiKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, projectId, ...values } = input;
  openProject(ctx, companyId, projectId);
  const current = edited(ctx, LINK, input, (row) => row.projectId === projectId);
  // Checked for new links alone: an edited link may itself be the active one and would be refused.
  if (!id && findActiveArgeIndLink(ctx.db, projectId))
    throw fieldError('projectId', 'Bu projenin Ar-Ge bağı zaten var; mevcut kaydı düzenleyin.');
  checkLinkPath(ctx, input);
  // Comes after checkLinkPath, so an input refused there leaves no copy. A first centre counts as
  // a move too, as null differs from its id; taking the centre away without naming another
  // archives nothing.
  if (current && values.centerId && current.centerId !== values.centerId) keepFormerLink(ctx, current);
  return save(ctx, LINK, current, { id, version }, values, { companyId, projectId });
}

const ORDER: Kind<typeof argeIndOrders> = {
  table: argeIndOrders,
  noun: 'Sipariş',
  reasons: { created: 'Sipariş sözleşmesi eklendi', updated: 'Sipariş sözleşmesi güncellendi' },
  before: ['notification'],
  after: ['notification', 'ordererSharePercent'],
};

/**
 * The project is opened before the stored order is sought by projectId. checkOrderParties sees
 * both the input and the stored row, and runs before the save.
 */
export function saveOrder(input: InputOf<typeof argeIndSiparisKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, projectId, ...values } = input;
  openProject(ctx, companyId, projectId);
  const current = edited(ctx, ORDER, input, (row) => row.projectId === projectId, 'Sipariş kaydı');
  checkOrderParties(ctx, input, current);
  return save(ctx, ORDER, current, { id, version }, values, { companyId, projectId });
}

const EXPENSE_CLASS: Kind<typeof argeIndExpenseClasses> = {
  table: argeIndExpenseClasses,
  noun: 'Gider sınıfı',
  reasons: { created: 'Harcama sınıfı yazıldı', updated: 'Harcama sınıfı güncellendi' },
  before: ['expenseClass', 'deductionBasis', 'grantEligibility'],
  after: ['expenseClass', 'deductionBasis', 'grantEligibility'],
};

/**
 * Keeps one active class for an expense: a second is refused when no id is given. An edit can't
 * carry a class over to another expense, as the stored expenseId is compared with the one sent.
 */
export function saveExpenseClass(input: InputOf<typeof argeIndGiderSinifiKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, expenseId, ...values } = input;
  openExpense(ctx, companyId, expenseId);
  const ofExpense = (row: Row<typeof argeIndExpenseClasses>) => row.expenseId === expenseId;
  const current = edited(ctx, EXPENSE_CLASS, input, ofExpense, 'Gider sınıfı kaydı');
  if (!id && findActiveExpenseClass(ctx.db, expenseId))
    throw fieldError('expenseId', 'Bu giderin sınıfı zaten yazılmış; mevcut kaydı düzenleyin.');
  return save(ctx, EXPENSE_CLASS, current, { id, version }, values, { companyId, expenseId });
}

const GRANT_EFFECT: Kind<typeof argeIndGrantEffects> = {
  table: argeIndGrantEffects,
  noun: 'Hibe etkisi',
  reasons: { created: 'Hibe etkisi kararı yazıldı', updated: 'Hibe etkisi kararı güncellendi' },
  before: ['effect'],
  after: ['effect', 'basisRef'],
};

/**
 * Goes the same way for an allocation, which holds one active decision. buildMutabakatView lists
 * an allocation's line as undecided as long as it has no effect row.
 */
export function saveGrantEffect(input: InputOf<typeof argeIndHibeEtkisiKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, allocationId, ...values } = input;
  openAllocation(ctx, companyId, allocationId);
  const ofAllocation = (row: Row<typeof argeIndGrantEffects>) => row.allocationId === allocationId;
  const current = edited(ctx, GRANT_EFFECT, input, ofAllocation, 'Hibe etkisi kaydı');
  if (!id && findActiveGrantEffect(ctx.db, allocationId))
    throw fieldError('allocationId', 'Bu tahsis için karar zaten yazılmış; mevcut kaydı düzenleyin.');
  return save(ctx, GRANT_EFFECT, current, { id, version }, values, { companyId, allocationId });
}

const PERIOD: Kind<typeof argeIndPeriods> = {
  table: argeIndPeriods,
  noun: 'Dönem',
  reasons: { created: 'Ar-Ge indirimi dönemi eklendi', updated: 'Ar-Ge indirimi dönemi güncellendi' },
  before: ['profitMinor', 'carryInManualMinor'],
  after: ['profitMinor', 'carryInManualMinor', 'fiscalYear'],
};

/**
 * The kept result belongs to the figures as they were when the period was finalized.
 * finalizePeriod with finalize false clears the moment, after which edits pass here again.
 */
function requireUnlocked({ finalizedAt }: ArgePeriodRow): void {
  if (finalizedAt)
    throw new ZvError(
      'DOGRULAMA',
      'Kesinleştirilmiş dönem düzenlenemez; önce "Kaydı aç" ile gerekçeyle açın.',
    );
}

/** A period lies in the company's fiscal year; one that isn't the whole of it has its reason. */
function checkPeriodDays(db: Db, input: InputOf<typeof argeIndDonemKaydet>): void {
  const { companyId, fiscalYear, periodFrom, periodTo, periodKind, partialReason } = input;
  const days = { startDate: periodFrom, endDate: periodTo };
  // Takes the fiscal year's period that contains all the days. When none does, no id goes along,
  // and namedFiscalYear has the company and the year alone to go by.
  const own = periodsOfFiscalYear(db, companyId, fiscalYear).find((period) => contains(period, days));
  const year = namedFiscalYear(db, companyId, fiscalYear, own?.id);
  if (periodFrom > year.endDate || periodTo < year.startDate)
    throw fieldError('periodFrom', 'Dönem, hesap yılının içinde olmalıdır.');
  const refused = refusedDays(days);
  if (refused) throw fieldError('periodTo', refused.message);
  // Both ends must match and the length must be a full year's. Where a company's first fiscal year
  // runs from 1 July to 31 December, a period over all of it matches both ends, yet six months
  // aren't whole, so an annual period needs its reason.
  const isWhole =
    periodFrom === year.startDate && periodTo === year.endDate && monthsOfDays(days) === FULL_YEAR_MONTHS;
  if (periodKind === 'yillik' && !isWhole && !partialReason)
    throw fieldError(
      'partialReason',
      `${year.startDate.endsWith('-01-01') ? 'Takvim yılının' : 'Hesap yılının'} tamamı olmayan bir dönem kısmi dönemdir; gerekçesini yazın (kuruluş, tasfiye, mali yıl değişimi gibi).`,
    );
}

type PeriodKey = Pick<
  ArgePeriodRow,
  'companyId' | 'deductionKind' | 'fiscalYear' | 'periodKind' | 'periodFrom' | 'periodTo'
>;

/**
 * A day lies in one annual period only, or its expenses would be deducted twice. Those of provisional tax all count from
 * the year's first day and differ by their end.
 */
export function refuseTwinPeriod(
  { db }: Pick<HandlerContext, 'db'>,
  { companyId, deductionKind: kind, fiscalYear: year, ...period }: PeriodKey & { id?: string | undefined },
): void {
  // The period's own row is left out, or an edit would meet itself. Periods are compared within
  // their own periodKind, so a provisional one may share days with the annual one.
  const others = listArgeIndPeriods(db, { companyIds: [companyId], statuses: ['aktif'], kind }).filter(
    ({ id, periodKind }) => id !== period.id && periodKind === period.periodKind,
  );
  const isAnnual = period.periodKind === 'yillik';
  // Provisional periods from 1 January to 31 March and to 30 June stand side by side, as their
  // ends differ; a second one to 31 March is a twin. Annual periods are twins by their first day.
  const twin = others.some(
    (row) =>
      row.fiscalYear === year &&
      (isAnnual ? row.periodFrom === period.periodFrom : row.periodTo === period.periodTo),
  );
  if (twin) throw fieldError('periodFrom', 'Aynı kol, yıl ve dönem başlangıcı için kayıt zaten var.');
  // Both ends count as days of the period. Beside a stored 2024-01-01 to 2024-06-30, a new one
  // from 2024-06-30 to 2024-12-31 crosses on one day, while one from 2024-07-01 doesn't. The
  // fiscal year isn't compared, so a neighbouring year's period is caught too.
  const crossing =
    isAnnual && others.find((row) => row.periodFrom <= period.periodTo && row.periodTo >= period.periodFrom);
  if (crossing)
    throw fieldError(
      'periodFrom',
      `Dönem, ${formatDateTR(crossing.periodFrom)}–${formatDateTR(crossing.periodTo)} dönemiyle çakışıyor; ortak günlerin gideri iki kez indirilirdi. Tarihleri düzeltin.`,
    );
}

/**
 * The archive and lock checks read the stored row, the day and twin checks the input; all of them
 * come before the save, so a refused period changes nothing.
 */
export function savePeriod(input: InputOf<typeof argeIndDonemKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, taxInput, ...fields } = input;
  requireActiveCompany(ctx, companyId);
  const current = edited(ctx, PERIOD, input);
  if (current?.status === 'arsiv') throw fieldError('id', 'Arşivdeki dönem düzenlenemez.');
  if (current) requireUnlocked(current);
  checkPeriodDays(ctx.db, input);
  refuseTwinPeriod(ctx, input);
  // The tax input is stored as JSON text; a null goes through as it came and isn't turned into the
  // text "null".
  const values = { ...fields, taxInputJson: taxInput && JSON.stringify(taxInput) };
  return periodDto(save(ctx, PERIOD, current, { id, version }, values, { companyId }));
}

type IndicatorKey = Pick<
  Row<typeof argeIndIndicators>,
  'companyId' | 'deductionKind' | 'fiscalYear' | 'code'
>;

const INDICATOR: Kind<typeof argeIndIndicators> = {
  table: argeIndIndicators,
  noun: 'Gösterge',
  reasons: { created: 'Gösterge eklendi', updated: 'Gösterge güncellendi' },
  before: ['previousValue', 'currentValue'],
  after: ['code', 'previousValue', 'currentValue'],
};

/** Another active indicator of the year and deduction bears the code. */
export function hasTwinIndicator(
  { db }: Pick<HandlerContext, 'db'>,
  { id, companyId, deductionKind: kind, fiscalYear: year, code }: IndicatorKey & { id?: string | undefined },
): boolean {
  // A new indicator has no id, so each stored row counts as another; an edited one skips its own
  // row and may keep its code.
  const ofYear = listArgeIndIndicators(db, { companyIds: [companyId], statuses: ['aktif'], kind, year });
  return ofYear.some((row) => row.id !== id && row.code === code);
}

export function saveIndicator(input: InputOf<typeof argeIndGostergeKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, ...values } = input;
  requireActiveCompany(ctx, companyId);
  const current = edited(ctx, INDICATOR, input);
  if (current?.status === 'arsiv') throw fieldError('id', 'Arşivdeki gösterge düzenlenemez.');
  // Runs on edits too, unlike the check for links, since code is among the editable values and an
  // edit could take one that another row bears.
  if (hasTwinIndicator(ctx, input))
    throw fieldError('code', `${input.code} kodlu gösterge bu yıl ve kolda zaten var.`);
  return save(ctx, INDICATOR, current, { id, version }, values, { companyId });
}
