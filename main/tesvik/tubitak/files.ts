// What is done to a TÜBİTAK file as a whole.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { tkdDosyaKaydet, tkdOranDondur } from '#shared/contracts/tesvik/tubitak/files.ts';
import type { tkdDestekKaydiEsitle, tkdNakitPlaninaAktar } from '#shared/contracts/tesvik/tubitak/views.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { ContractPhase } from '#shared/tesvik/destek/support-records.ts';
import { effectiveRate } from '#shared/tesvik/dosya/rate.ts';
import { isContracted, type TkdStage } from '#shared/tesvik/tubitak/codes.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { tkdFiles, tkdPayments } from '../../db/schema/index.ts';
import {
  findTkdFileByProject,
  listTkdClaimLines,
  listTkdClaims,
  listTkdPayments,
  type TkdFileRow,
} from '../../db/stores/tesvik/tubitak/records.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { upsert } from '../../router/records.ts';
import { checkCatalogRefs, openProject } from '../destek/refs.ts';
import { transferToPlan } from '../dosya/cash-items.ts';
import { openSupportFile } from '../dosya/open-file.ts';
import { syncSupport } from '../dosya/support-record.ts';
import { followChange } from './cash.ts';
import { tkdStateOf } from './state.ts';

/** The company's active file, to which something is added or in which something changes. */
export const openFile = (ctx: HandlerContext, companyId: string, fileId: string): TkdFileRow =>
  openSupportFile(ctx, tkdFiles, { id: fileId, companyId }, 'TÜBİTAK dosyası');

/**
 * For a new file id is undefined, so whatever file the project already has counts as another one.
 * When a file is edited, finding itself is no obstacle.
 */
export const hasOtherFile = ({ db }: HandlerContext, projectId: string, id?: string): boolean => {
  const other = findTkdFileByProject(db, projectId);
  return other !== undefined && other.id !== id;
};

/** What stands under a file must not lose its ground. */
function checkChange(
  { db }: HandlerContext,
  before: TkdFileRow,
  after: { stage: TkdStage; projectId: string },
) {
  // No status is asked for here, so the project check below looks at the lines of all claims that
  // come back, while the stage check counts active claims only.
  const ofFile = { companyIds: [before.companyId], fileIds: [before.id] };
  const claims = listTkdClaims(db, ofFile);
  // Lines without an expense do not tie the file to its project. One line that names an expense is
  // enough to refuse the move, because that expense would belong to a project the file no longer
  // has.
  if (after.projectId !== before.projectId) {
    const lines = listTkdClaimLines(db, { claimIds: claims.map(({ id }) => id) });
    if (lines.some(({ expenseId }) => expenseId !== null))
      throw fieldError(
        'projectId',
        'Dosyanın taleplerinde bu projenin giderleri var; proje değiştirilemez. Yeni proje için yeni dosya açın.',
      );
  }
  // Guards a single crossing, from a contracted stage back to one before the contract. Moves
  // between contracted stages pass. A frozen rate, an active claim or an active payment each makes
  // sense under a contract only, so one of them is enough to refuse.
  if (isContracted(before) && !isContracted(after)) {
    const active = { ...ofFile, statuses: ['aktif'] as const };
    if (
      before.frozenRateText !== null ||
      claims.some(({ status }) => status === 'aktif') ||
      listTkdPayments(db, active).length
    )
      throw fieldError(
        'stage',
        'Dosyanın dondurulmuş oranı, talebi ya da ödemesi var; aşaması sözleşme öncesine alınamaz. Sözleşme bittiyse "Sözleşme sonlandırıldı" seçin.',
      );
  }
}

export function saveFile(
  input: InputOf<typeof tkdDosyaKaydet>,
  ctx: HandlerContext,
): ResultOf<typeof tkdDosyaKaydet> {
  // The version is kept out of the values to be written; upsert still receives it through the
  // whole input.
  const { companyId, id, version: _version, ...values } = input;
  const { projectId, stage } = values;
  requireActiveCompany(ctx, companyId);
  // An archived file is found as well, which is why its status is tested next and gets a message
  // of its own.
  const before = id ? requireOwned(ctx, tkdFiles, { id, companyId }, 'TÜBİTAK dosyası') : null;
  if (before && before.status !== 'aktif')
    throw fieldError('id', 'Arşivdeki dosya düzenlenemez. Önce dosyayı yeniden etkinleştirin.');
  checkCatalogRefs(ctx, values);
  openProject(ctx, companyId, projectId, before?.projectId);
  if (hasOtherFile(ctx, projectId, id))
    throw fieldError('projectId', 'Bu projenin etkin bir TÜBİTAK dosyası zaten var; onu düzenleyin.');
  if (before) checkChange(ctx, before, values);
  // Kept as a function because followChange has to note how the payments stand before the write
  // and compare them with how they stand after it. Writing first would lose the earlier state.
  const write = () =>
    upsert(
      ctx,
      tkdFiles,
      input,
      values,
      { companyId },
      { created: 'TÜBİTAK dosyası açıldı', updated: 'TÜBİTAK dosyası güncellendi' },
    );
  // A new file has no payments yet, so there is nothing in the cash plan to follow.
  const saved = before ? followChange(ctx, before, write) : write();
  auditRecord(ctx, {
    table: 'tkd_files',
    id: saved.id,
    companyId,
    before: before && { stage: before.stage, decisionRateText: before.decisionRateText },
    after: { stage, decisionRateText: saved.decisionRateText },
  });
  // Else the grant stays with the project that the file has left, and goes when that one is put away.
  if (saved.supportId && before?.projectId !== projectId)
    syncSupportRecord({ companyId, fileId: saved.id }, ctx);
  return saved;
}

const NOT_CERTAIN =
  'Katalog kademesi kesin değil (belirsiz proje sayımı); oran dondurulamaz. Önce geçmiş projelerin sözleşme tarihini ve rolünü girin ya da karar yazısındaki oranı yazın.';

/** Copies the rate that holds at the contract into the file, once and for good. */
export function freezeRate(
  { companyId, id, version, reason }: InputOf<typeof tkdOranDondur>,
  ctx: HandlerContext,
): ResultOf<typeof tkdOranDondur> {
  const file = openFile(ctx, companyId, id);
  if (!isContracted(file))
    throw fieldError(
      'id',
      'Oran yalnız sözleşme aşamasında ve sonrasında dondurulur. Başvuru aşamasındaki dosyanın oranı ön hesaptır.',
    );
  if (file.frozenRateText)
    throw fieldError(
      'id',
      'Bu sözleşmenin oranı zaten dondurulmuş; değiştirilemez. Karar yazısında farklı bir oran varsa onu dosyaya yazın.',
    );
  const today = todayOf(ctx);
  // The tier is worked out from the company's other files as they are today; the version it came
  // from is stored beside the frozen rate.
  const { tier, version: programVersion } = tkdStateOf(ctx.db, file, today);
  const { decisionRateText, decisionCapMinor } = file;
  // The rate is asked for as if nothing were frozen and the contract not yet signed. That leaves
  // the two sources accepted below: the decision letter and the catalogue tier.
  const { origin, rateText, capMinor, note } = effectiveRate({
    decisionRateText,
    decisionCapMinor,
    frozenRateText: null,
    frozenCapMinor: null,
    contracted: false,
    tier,
  });
  if ((origin !== 'karar' && origin !== 'katalog_kademe') || !rateText)
    throw fieldError('id', `Oran dondurulamıyor: ${note} Karar yazısındaki oranı dosyaya girin.`);
  // The next two checks concern the catalogue rate alone, as it depends on how many projects came
  // before. A rate from the letter needs no such count.
  const isOfCatalogue = origin === 'katalog_kademe';
  if (isOfCatalogue && tier?.status !== 'hesaplandi') throw fieldError('id', NOT_CERTAIN);
  // Without a contract date isLater cannot place any other project after this one, so the count
  // may include projects that were really contracted later. When other projects were counted,
  // freezing therefore waits for the date.
  if (isOfCatalogue && !file.contractDate && tier?.counted.length)
    throw fieldError(
      'id',
      'Önce sözleşme tarihini girin: şirketin başka sözleşmeli projeleri var ve oran bu projenin kaçıncı olduğuna bağlı.',
    );
  // The ordinal explains a tier. For a rate taken from the letter it stays null, even if a tier
  // was worked out as well.
  const frozenOrdinal = isOfCatalogue ? (tier?.ordinal ?? null) : null;
  const saved = saveWithHistory(
    tkdFiles,
    {
      id,
      version,
      frozenRateText: rateText,
      frozenCapMinor: capMinor,
      frozenVersionId: programVersion?.id ?? null,
      frozenOn: today,
      frozenOrigin: origin,
      frozenOrdinal,
    },
    ctx.repo,
    reason,
  );
  auditRecord(ctx, {
    table: 'tkd_files',
    id,
    companyId,
    before: { frozenRateText: null },
    after: { frozenRateText: rateText, frozenOrigin: origin, frozenOrdinal },
    reason,
  });
  return saved;
}

export function transferToCashPlan(
  { companyId, fileId }: InputOf<typeof tkdNakitPlaninaAktar>,
  ctx: HandlerContext,
): ResultOf<typeof tkdNakitPlaninaAktar> {
  const file = openFile(ctx, companyId, fileId);
  // The plan comes from the computed state of the file, and link ties a payment to its cash item.
  // That tie is what followTkdPayment and followChange go by later; without it they leave the
  // payment alone.
  const transferred = transferToPlan(ctx, tkdStateOf(ctx.db, file, todayOf(ctx)).cash.plan, {
    companyId,
    counterparty: 'TÜBİTAK',
    linkedTable: 'tkd_payments',
    labelOf: ({ title }) => title,
    sameRecord: 'ödemeye',
    link(id, cashflowItemId, reason) {
      // Read afresh for its current version, which the save needs. A payment that is no longer
      // found is skipped.
      const payment = findById(ctx, tkdPayments, id);
      if (payment)
        saveWithHistory(tkdPayments, { id, version: payment.version, cashflowItemId }, ctx.repo, reason);
    },
  });
  auditRecord(ctx, {
    table: 'tkd_files',
    id: fileId,
    companyId,
    action: 'nakit-plani',
    after: { created: transferred.created },
  });
  return transferred;
}

/**
 * Stages missing here, such as the application and the failed ones, become 'yok' in
 * syncSupportRecord. A completed file shares 'kapanis' with one that is closing.
 */
const CONTRACT_PHASES: Readonly<Partial<Record<TkdStage, ContractPhase>>> = {
  sozlesme: 'sozlesme',
  yurutme: 'izleme',
  kapanis: 'kapanis',
  tamamlandi: 'kapanis',
};

export function syncSupportRecord(
  { companyId, fileId }: InputOf<typeof tkdDestekKaydiEsitle>,
  ctx: HandlerContext,
): ResultOf<typeof tkdDestekKaydiEsitle> {
  const file = openFile(ctx, companyId, fileId);
  // Amounts and rates of the grant come from the same state that the file's own figures use, and
  // are not worked out a second time here.
  const state = tkdStateOf(ctx.db, file, todayOf(ctx));
  const { projectId, programId, versionId, callId, stage, decisionDate, decisionRef } = file;
  const { project, program } = state;
  // The computed record is spread after benefitKind, so a field of the same name in it would win
  // over 'hibe'; the fields listed after it win over the record.
  const { support, isNew, impactCount } = syncSupport(
    ctx,
    file.supportId,
    {
      companyId,
      projectId,
      programId,
      versionId,
      callId,
      title: [program?.name ?? 'TÜBİTAK desteği', project?.code].filter(Boolean).join(' · '),
      benefitKind: 'hibe',
      ...state.record,
      contractPhase: CONTRACT_PHASES[stage] ?? 'yok',
      decisionDate,
      decisionRef,
      periodFrom: project?.startDate ?? null,
      periodTo: project?.endDate ?? null,
    },
    {
      created: 'TÜBİTAK dosyasından destek kaydı oluşturuldu',
      updated: 'TÜBİTAK dosyasından destek kaydı güncellendi',
    },
    'tkd-esitle',
  );
  // The file is saved only when its link changes. A plain update of the grant leaves the file's
  // version and history untouched.
  if (isNew || file.supportId !== support.id)
    saveWithHistory(
      tkdFiles,
      { id: fileId, version: file.version, supportId: support.id },
      ctx.repo,
      'Destek kaydına bağlandı',
    );
  const { id: supportId, benefitKind, amountState, amountMinor } = support;
  return { supportId, benefitKind, amountState, amountMinor, impactCount };
}
