/*
 * Registers the company procedures on the router and handles listing, creating, editing and status
 * changes itself, while bulk actions, deletion and updates from a source are delegated to
 * neighbouring modules. Creating and editing follow one path: fold the code, check the card rules,
 * save with history through ctx.repo, write the audit record and return the row in the shape that
 * toCompany gives it. Status changes end in saveStatus, which does the saving and auditing for
 * them. An edit also decides from which day a new company type or book type holds, so that earlier
 * years can keep the former one.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  companiesBulkArchive,
  companiesBulkDelete,
  companiesBulkRestore,
  companiesDeletability,
  companiesSil,
} from '#shared/contracts/sirket/archiving.ts';
import {
  companiesArchive,
  companiesCreate,
  companiesGet,
  companiesKaynaktanGuncelle,
  companiesList,
  companiesRestore,
  companiesSetStatus,
  companiesUpdate,
} from '#shared/contracts/sirket/companies.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { bookTypeChangedFrom, companyTypeChangedFrom } from '#shared/sirket/companies/company-types.ts';
import { toTurkishUpper } from '#shared/text/folding.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { companies } from '../../db/schema/index.ts';
import { countCompanyRecords } from '../../db/stores/linkage.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getUserCompanyIds, replaceUserCompanyScope } from '../../db/stores/users/user-access.ts';
import { companyIdsEvenArchived, type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { refreshCompanyScope } from '../../security/session-user.ts';
import { archiveCompanies, deleteCompanies, restoreCompanies } from './bulk-actions.ts';
import {
  assertBookTypeAllowed,
  assertBookTypeReason,
  assertCodeAvailable,
  hasRecordsOfItsBooks,
} from './card-rules.ts';
import { closedCompanyGuard } from './closed-company.ts';
import { requireCompany, toCompany } from './company.ts';
import { listDeletability } from './deletability.ts';
import { deleteCompany } from './removal.ts';
import { updateFromSource } from './source-update.ts';
import { saveStatus } from './status.ts';

export function registerCompanyService(router: Router): void {
  // The guard sits on the router and not in the handlers here, so writes of other services, such
  // as those on periods, are refused for a closed company as well.
  router.addMutationGuard(closedCompanyGuard);
  router.handle(companiesList, list);
  router.handle(companiesGet, ({ id }, ctx) => toCompany(requireCompany(ctx.db, id)));
  router.handle(companiesCreate, createCompany);
  router.handle(companiesUpdate, update);
  router.handle(companiesSetStatus, setStatus);
  router.handle(companiesArchive, archive);
  router.handle(companiesRestore, restore);
  // The previews of firm cards are looked up by router, so this handler needs it besides the input
  // and the context.
  router.handle(companiesKaynaktanGuncelle, (input, ctx) => updateFromSource(router, input, ctx));
  router.handle(companiesDeletability, listDeletability);
  router.handle(companiesSil, deleteCompany);
  router.handle(companiesBulkArchive, archiveCompanies);
  router.handle(companiesBulkRestore, restoreCompanies);
  router.handle(companiesBulkDelete, deleteCompanies);
}

function list({ includeArchived }: InputOf<typeof companiesList>, ctx: HandlerContext) {
  // The scope covers archived companies too; whether they appear in the list is left to
  // includeArchived alone.
  const companyIds = companyIdsEvenArchived(ctx);
  return listCompanies(ctx.db, { includeArchived, companyIds }).map(toCompany);
}

export function createCompany(
  { naceOnerisi, ...card }: InputOf<typeof companiesCreate>,
  ctx: HandlerContext,
) {
  // Folding comes before the check and the save, so that both see the same spelling: 'çınar' is
  // compared and stored as 'ÇINAR'.
  const code = toTurkishUpper(card.code);
  assertCodeAvailable(ctx, code);
  const { bookType = 'bilanco' } = card;
  assertBookTypeAllowed(card.companyType, bookType);
  // Catches a missing code and an empty one alike, before anything is written.
  if (naceOnerisi && !card.naceCode)
    throw fieldError(
      'naceCode',
      'NACE kaynağı belirtildi ama NACE kodu boş; kodu yazın ya da kaynağı kaldırın.',
      { issue: 'NACE kodunu yazın.' },
    );
  // Without a suggestion this is undefined, and spreading it below adds no columns. With one, the
  // signed-in user becomes the person who confirmed the code, at the time of the call.
  const provenance = naceOnerisi && {
    naceSource: naceOnerisi.source,
    naceSourceDetail: naceOnerisi.detail,
    naceClassification: naceOnerisi.classification,
    naceConfirmedAt: ctx.now,
    naceConfirmedBy: ctx.requireUser().id,
  };
  // The folded code and the resolved book type stand after the card in the spread, so they win
  // over what the caller sent.
  const company = saveWithHistory(companies, { ...card, code, bookType, ...provenance }, ctx.repo);
  openToCreator(ctx, company.id);
  auditRecord(ctx, { table: 'companies', id: company.id, companyId: company.id, after: company });
  return toCompany(company);
}

/** A user who reaches only some companies reaches the one that he opens, at once. */
function openToCreator(ctx: HandlerContext, companyId: string): void {
  const user = ctx.requireUser();
  if (user.allCompanies) return;
  // The call replaces the whole list, so the present ids are read first and the new one is added;
  // passing the new id alone would take the user's other companies away.
  replaceUserCompanyScope(ctx.db, user.id, [...getUserCompanyIds(ctx.db, user.id), companyId]);
  refreshCompanyScope(ctx);
}

/** A code that somebody typed has no source and no confirmation. */
const TYPED_NACE_CODE = {
  naceSource: null,
  naceSourceDetail: null,
  naceSourceFileId: null,
  naceClassification: null,
  naceConfirmedAt: null,
  naceConfirmedBy: null,
};

/**
 * The first day of the company's own fiscal year that contains today, which is the default day for
 * a change of type.
 */
const presentYearsBegin = (ctx: HandlerContext, companyId: string): string =>
  companyYears(ctx.db, companyId).fiscalYearAt(todayOf(ctx)).startDate;

/** The years before a change keep their kind of books; a card without records was only filled in wrongly. */
function bookTypeChange(ctx: HandlerContext, company: CompanyRow, chosen: string | null) {
  // An empty string counts as no day chosen. Then a company with records changes from the start of
  // its present year, and one without gets null, which marks a correction with no earlier books to
  // keep.
  const since = chosen || (hasRecordsOfItsBooks(ctx, company) ? presentYearsBegin(ctx, company.id) : null);
  return bookTypeChangedFrom(company, since);
}

/** Whether the type was only filled in wrongly: "other" is none, and a new card without any record never had another. */
function isFirstType({ db }: HandlerContext, { id, companyType, createdAt }: CompanyRow, begins: string) {
  // A company without an entry in the map gets an empty list, for which every() is true: no
  // records at all also passes the test below.
  const records = countCompanyRecords(db, [id]).get(id) ?? [];
  return (
    companyType === 'DIGER' ||
    (localDateIso(new Date(createdAt)) >= begins && records.every(({ table }) => table === 'fiscal_periods'))
  );
}

/** The returns of earlier periods stay those of the type that the company had then. */
function companyTypeChange(ctx: HandlerContext, company: CompanyRow, chosen: string | null) {
  // Serves twice: as the limit that a card's creation day must reach to count as new, and as the
  // default day of the change. A chosen day overrules both.
  const begins = presentYearsBegin(ctx, company.id);
  return companyTypeChangedFrom(company, chosen || (isFirstType(ctx, company, begins) ? null : begins));
}

function update(
  { bookTypeReason, bookTypeSince, companyTypeSince, ...card }: InputOf<typeof companiesUpdate>,
  ctx: HandlerContext,
) {
  // The row as it was before the save: the changes below are measured against it, and the audit
  // record needs it.
  const before = requireCompany(ctx.db, card.id);
  const code = toTurkishUpper(card.code);
  // The company's own id is passed along so that a card which keeps its code doesn't collide with
  // itself.
  assertCodeAvailable(ctx, code, before.id);
  // A caller who leaves the book type out keeps the one he was served. toCompany supplies it
  // because the row may hold a value that callers don't know, such as 'eski', served as 'bilanco'.
  const { bookType = toCompany(before).bookType } = card;
  assertBookTypeAllowed(card.companyType, bookType);
  const changesBookType = bookType !== before.bookType;
  if (changesBookType) assertBookTypeReason(ctx, before, bookTypeReason);
  // A reason sent along without a change of book type is dropped and reaches neither the history
  // nor the audit record.
  const reason = changesBookType ? bookTypeReason : null;
  // Null and an empty stored code count as equal, so saving a card without a code isn't taken for
  // typing one. Null here leaves the source columns untouched.
  const provenance = card.naceCode === (before.naceCode || null) ? null : TYPED_NACE_CODE;
  const change = {
    // Who changes both takes up his new books with his new type.
    ...(changesBookType && bookTypeChange(ctx, before, bookTypeSince || companyTypeSince)),
    ...(card.companyType !== before.companyType && companyTypeChange(ctx, before, companyTypeSince)),
  };
  const after = saveWithHistory(
    companies,
    { ...card, code, bookType, ...change, ...provenance },
    ctx.repo,
    reason,
  );
  auditRecord(ctx, { table: 'companies', id: after.id, companyId: after.id, before, after, reason });
  return toCompany(after);
}

function setStatus(input: InputOf<typeof companiesSetStatus>, ctx: HandlerContext) {
  const company = requireCompany(ctx.db, input.id);
  if (company.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Şirket arşivde. Önce şirketi arşivden çıkarın.');
  const { lastDay } = input;
  // ISO dates sort as text in calendar order, so comparing the strings is enough; today itself is
  // allowed.
  if (lastDay && lastDay > todayOf(ctx))
    throw fieldError('lastDay', 'Şirketin son günü bugünden sonra olamaz.');
  // The last day still belongs to the business: 2026-03-31 gives a closedFrom of 2026-04-01.
  // Without a last day the row's own value goes on, and saveStatus looks for an earlier closing if
  // it is null.
  const closedFrom = input.status === 'kapali' && lastDay ? addDays(lastDay, 1) : company.closedFrom;
  return saveStatus(ctx, { ...company, closedFrom }, input);
}

function archive(input: InputOf<typeof companiesArchive>, ctx: HandlerContext) {
  // No check of the present status here; saveStatus receives the row as it is, closing day
  // included.
  return saveStatus(ctx, requireCompany(ctx.db, input.id), { ...input, status: 'arsiv' });
}

function restore(input: InputOf<typeof companiesRestore>, ctx: HandlerContext) {
  const company = requireCompany(ctx.db, input.id);
  if (company.status !== 'arsiv')
    throw new ZvError('DOGRULAMA', 'Şirket arşivde değil; geri alınacak bir şey yok.');
  // Comes back as 'aktif' whatever it was before the archive. If it is closed again within 31
  // days, earlierClosing can still find the day kept by the archiving.
  return saveStatus(ctx, company, { ...input, status: 'aktif' });
}
