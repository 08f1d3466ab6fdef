// The saves of all export records, and the checks that their return repeats.
import type { InputOf } from '#shared/contracts/define.ts';
import type { ihracHizmetKaydet } from '#shared/contracts/tesvik/ihracat/services.ts';
import type {
  ihracDestekKaydet,
  ihracKullanimKaydet,
  ihracProfilKaydet,
  ihracUluslararasiKaydet,
} from '#shared/contracts/tesvik/ihracat/supports.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import {
  ddTransactions,
  ihracIntlProjects,
  ihracProfiles,
  ihracServiceExports,
  ihracTradeSupports,
  ihracTradeUsages,
} from '../../db/schema/index.ts';
import { getBank } from '../../db/stores/banka/banks.ts';
import { namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { type IhracSupportRow, listIhracTradeSupports } from '../../db/stores/tesvik/ihracat/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import {
  afterToday,
  editedRecord,
  openParent,
  type RecordKind,
  refuseIfAny,
  saveRecord,
} from '../../router/records.ts';
import { checkProject } from '../girisim/records.ts';

/**
 * The checks need no more than the database, so a whole handler context and a bare `{ db }` both
 * fit.
 */
type Reader = Pick<HandlerContext, 'db'>;

const SERVICE: RecordKind<typeof ihracServiceExports> = {
  table: ihracServiceExports,
  noun: 'Hizmet ihracatı satırı',
  audited: ['taxYear', 'serviceKind', 'earningMinor', 'transferredMinor'],
};

type ServiceRow = typeof ihracServiceExports.$inferSelect;

/** Banks belong to no company. A row keeps the project and the bank that it had, also when they have closed since. */
function checkServiceLinks(
  { db }: Reader,
  {
    companyId,
    projectId,
    ddTransactionId,
    bankId,
  }: Pick<ServiceRow, 'companyId' | 'projectId' | 'ddTransactionId' | 'bankId'>,
  before: ServiceRow | null,
): void {
  checkProject({ db }, companyId, projectId, before);
  // The lookup goes by id alone, so the company has to be compared here. A missing transaction
  // gives `undefined` and fails the same comparison, so an unknown id and one of another company
  // get the same answer.
  if (ddTransactionId && findById({ db }, ddTransactions, ddTransactionId)?.companyId !== companyId)
    throw fieldError(
      'ddTransactionId',
      'Döviz dönüşüm işlemi bulunamadı. İşlem, TCMB Döviz Dönüşüm Desteği ekranında bu şirket için kayıtlı olmalıdır.',
    );
  // Leaving before the status check is what lets a row be edited after its bank has closed. For a
  // new row `before` is null, so a chosen bank goes through both checks below.
  if (!bankId || bankId === before?.bankId) return;
  const bank = getBank(db, bankId);
  if (!bank)
    throw fieldError('bankId', bulunamadiIletisi('Seçilen banka', 'Listeden geçerli bir kayıt seçin.'));
  if (bank.status !== 'aktif')
    throw fieldError('bankId', 'Seçilen banka kapalı veya arşivde; etkin bir banka seçin.');
}

export function saveService(input: InputOf<typeof ihracHizmetKaydet>, ctx: HandlerContext) {
  const { invoiceOn, taxYear, transferredMinor, transferredOn, earningMinor } = input;
  checkServiceLinks(ctx, input, editedRecord(ctx, SERVICE, input));
  // Only the end of the fiscal year is a limit. With a year that ends on 2025-12-31, an invoice of
  // 2026-01-02 is refused, while one of 2024-12-30 passes. Dates compare as text because year,
  // month and day stand in that order.
  if (invoiceOn && invoiceOn > namedFiscalYear(ctx.db, input.companyId, taxYear).endDate)
    throw fieldError('taxYear', 'Fatura tarihi vergilendirme döneminden sonraki bir yıla ait olamaz.');
  // An amount of 0 counts like an empty one here and needs no date.
  if (transferredMinor && !transferredOn)
    throw fieldError('transferredOn', 'Transfer edilen tutar yazıldıysa transfer tarihi de yazılmalıdır.');
  refuseIfAny({ transferredOn: afterToday(ctx, transferredOn, 'Transfer tarihi') });
  // Compared with null and not by truthiness: earnings typed as 0 are known and pass, while
  // unknown earnings leave the transfer nothing to be measured against.
  if (transferredMinor && earningMinor === null)
    throw fieldError(
      'earningMinor',
      'Transfer edilen tutarı kazançla karşılaştırmak için önce kazanç tespitini yazın.',
    );
  return saveRecord(ctx, SERVICE, input);
}

const SUPPORT: RecordKind<typeof ihracTradeSupports> = {
  table: ihracTradeSupports,
  noun: 'Destek dosyası',
  audited: ['scheme', 'regime', 'limitMinor', 'carryDecision'],
};

/** A file continues another one of its company, and none that continues it. */
export function checkPreviousSupport(
  ctx: Reader,
  {
    id,
    companyId,
    previousSupportId,
  }: Pick<IhracSupportRow, 'companyId' | 'previousSupportId'> & { id: string | null },
): void {
  if (!previousSupportId) return;
  // Ownership comes first because the walk below reads the links of this company's files only.
  requireOwned(ctx, ihracTradeSupports, { id: previousSupportId, companyId }, 'Önceki destek dosyası');
  // The walk would miss this case: the new link is not stored yet, so the file's stored link does
  // not point to itself.
  if (previousSupportId === id)
    throw fieldError('previousSupportId', 'Bir dosya kendisinin önceki dosyası olamaz.');
  // Holds the links as they are stored, before this save.
  const previousOf = new Map(
    listIhracTradeSupports(ctx.db, { companyIds: [companyId] }).map((row) => [row.id, row.previousSupportId]),
  );
  const seen = new Set<string>();
  // Follows the chain back from the chosen file and refuses when it reaches the file being saved.
  // If B continues A, and A is now to continue B, the walk starts at B, finds A as its previous
  // file and stops the save. `seen` ends the walk should the stored links already form a loop. A
  // new file has no id, so no chain can lead to it and nothing is refused.
  for (let at: string | null = previousSupportId; at && !seen.has(at); at = previousOf.get(at) ?? null) {
    seen.add(at);
    if (id && previousOf.get(at) === id)
      throw fieldError(
        'previousSupportId',
        'Seçilen önceki dosyanın zinciri bu dosyaya bağlı; döngü oluşturulamaz.',
      );
  }
}

export function saveSupport(input: InputOf<typeof ihracDestekKaydet>, ctx: HandlerContext) {
  checkPreviousSupport(ctx, input);
  // Checked only when both dates are known; a file may start and end on the same day.
  if (input.startOn && input.endOn && input.endOn < input.startOn)
    throw fieldError('endOn', 'Bitiş tarihi başlangıç tarihinden önce olamaz.');
  return saveRecord(ctx, SUPPORT, input);
}

const USAGE: RecordKind<typeof ihracTradeUsages> = {
  table: ihracTradeUsages,
  noun: 'Destek kullanımı',
  audited: ['usedOn', 'amountMinor'],
};

export function saveUsage(input: InputOf<typeof ihracKullanimKaydet>, ctx: HandlerContext) {
  editedRecord(ctx, USAGE, input);
  // Asked for on edits as well as on new usages, and with the usage's own company, so that a usage
  // is not moved under a file of another one.
  openParent(
    ctx,
    ihracTradeSupports,
    { id: input.supportId, companyId: input.companyId },
    {
      field: 'supportId',
      noun: 'Destek dosyası',
      archived: 'Arşivdeki destek dosyasına kullanım eklenemez. Önce dosyayı yeniden etkinleştirin.',
    },
  );
  return saveRecord(ctx, USAGE, input);
}

const INTL: RecordKind<typeof ihracIntlProjects> = {
  table: ihracIntlProjects,
  noun: 'Uluslararası katılım',
  audited: ['program', 'internationalStatus', 'nationalStatus'],
};

export function saveIntl(input: InputOf<typeof ihracUluslararasiKaydet>, ctx: HandlerContext) {
  checkProject(ctx, input.companyId, input.projectId, editedRecord(ctx, INTL, input));
  // One way only: a rate needs its day, but a day may stand without a rate.
  if (input.rate && !input.rateOn)
    throw fieldError('rateOn', 'Kur yazıldıysa kur tarihi de yazılmalıdır; kur uydurulmaz.');
  // Only an acceptance needs the reference; with other national statuses the field may stay empty.
  if (input.nationalStatus === 'kabul' && !input.nationalDecisionRef)
    throw fieldError(
      'nationalDecisionRef',
      'Ulusal kabul için karar belgesinin referansını yazın; referanssız kabul fonlama sayılmaz.',
    );
  return saveRecord(ctx, INTL, input);
}

const PROFILE: RecordKind<typeof ihracProfiles> = {
  table: ihracProfiles,
  noun: 'Özel profil',
  audited: ['kind', 'eligibility', 'certificate'],
};

/**
 * A profile is saved without further checks here, as its input is passed on whole with no link or
 * pair of dates compared.
 */
export const saveProfile = (input: InputOf<typeof ihracProfilKaydet>, ctx: HandlerContext) =>
  saveRecord(ctx, PROFILE, input);
