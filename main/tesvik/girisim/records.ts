// The saves of all startup and intellectual-property records, and the checks that their return repeats.
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  girisFinansmanKaydet,
  girisPayKaydet,
  girisRozetKaydet,
} from '#shared/contracts/tesvik/girisim/financing.ts';
import type {
  girisFikriHakKaydet,
  girisIpGelirKaydet,
  girisIpGorevKaydet,
} from '#shared/contracts/tesvik/girisim/intellectual-property.ts';
import type {
  girisYatirimKaydet,
  girisYukumlulukKaydet,
} from '#shared/contracts/tesvik/girisim/obligations.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import {
  destekProjects,
  girisBadges,
  girisDeals,
  girisIpAssets,
  girisIpIncomes,
  girisIpTasks,
  girisShares,
  girisVcInvestments,
  girisVcObligations,
} from '../../db/schema/index.ts';
import { findGirisVcObligation, type GirisObligationRow } from '../../db/stores/tesvik/girisim/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { editedRecord, type RecordKind, saveRecord } from '../../router/records.ts';

/**
 * The support project that a record may name: the company's own and active. A record keeps the one that it had, also
 * when that has been archived since.
 */
export function checkProject(
  { db }: Pick<HandlerContext, 'db'>,
  companyId: string,
  projectId: string | null | undefined,
  before?: { projectId: string | null } | null,
): void {
  // An unchanged project isn't looked up again, so a record can be saved although its project was
  // archived meanwhile. Choosing another archived project is refused below.
  if (!projectId || projectId === before?.projectId) return;
  const project = findById({ db }, destekProjects, projectId);
  // A project that doesn't exist and one of another company get the same message, so the answer
  // doesn't tell that the other company has it.
  if (project?.companyId !== companyId)
    throw fieldError('projectId', bulunamadiIletisi('Proje kaydı', 'Listeden geçerli bir kayıt seçin.'));
  if (project.status !== 'aktif') throw fieldError('projectId', 'Arşivdeki proje seçilemez.');
}

const DEAL: RecordKind<typeof girisDeals> = {
  table: girisDeals,
  noun: 'Finansman kaydı',
  audited: ['dealKind', 'phase', 'label'],
};

export function saveDeal(input: InputOf<typeof girisFinansmanKaydet>, ctx: HandlerContext) {
  // The stored record is handed over as the state before, which lets an edit keep its archived
  // project.
  checkProject(ctx, input.companyId, input.projectId, editedRecord(ctx, DEAL, input));
  // Compared with null, so a capital of 0 needs its date as well. Other kinds of deal may leave
  // the date out.
  if (input.dealKind === 'yatirimci_indirimi' && input.capitalPaidMinor !== null && !input.capitalPaidOn)
    throw fieldError(
      'capitalPaidOn',
      'Sağlanan sermaye yazıldıysa tarihi de yazılmalıdır; indirim parametresi bu tarihe göre seçilir.',
    );
  return saveRecord(ctx, DEAL, input);
}

const BADGE: RecordKind<typeof girisBadges> = {
  table: girisBadges,
  noun: 'Rozet kaydı',
  audited: ['name', 'phase', 'validTo'],
};

/**
 * Badges, like shares below, have no check of their own here that depends on other records.
 */
export const saveBadge = (input: InputOf<typeof girisRozetKaydet>, ctx: HandlerContext) =>
  saveRecord(ctx, BADGE, input);

const SHARE: RecordKind<typeof girisShares> = {
  table: girisShares,
  noun: 'Pay kaydı',
  audited: ['personRef', 'phase'],
};

export const saveShare = (input: InputOf<typeof girisPayKaydet>, ctx: HandlerContext) =>
  saveRecord(ctx, SHARE, input);

const OBLIGATION: RecordKind<typeof girisVcObligations> = {
  table: girisVcObligations,
  noun: 'Yükümlülük kaydı',
  audited: ['regime', 'incomeYear', 'fundYear'],
};

/**
 * What makes an obligation unique. The fund year belongs to it, so one income year may have
 * several obligations under the same regime; the readers of recorded duties add these up.
 */
type ObligationKey = Pick<GirisObligationRow, 'companyId' | 'regime' | 'incomeYear' | 'fundYear'>;

export function refuseTwinObligation(
  ctx: Pick<HandlerContext, 'db'>,
  obligation: ObligationKey & { id: string | null },
): void {
  const twin = findGirisVcObligation(ctx.db, obligation);
  // An edited record finds itself under its own key and may pass. A new one has the id null, so
  // whatever is found counts as a twin.
  if (twin && twin.id !== obligation.id)
    throw fieldError(
      'fundYear',
      'Aynı hüküm, kazanç yılı ve fon ayırma yılı için etkin bir yükümlülük kaydı zaten var.',
    );
}

/**
 * The twin check has to run before the save; afterwards the new record itself would be there to be
 * found.
 */
export function saveObligation(input: InputOf<typeof girisYukumlulukKaydet>, ctx: HandlerContext) {
  refuseTwinObligation(ctx, input);
  return saveRecord(ctx, OBLIGATION, input);
}

const INVESTMENT: RecordKind<typeof girisVcInvestments> = {
  table: girisVcInvestments,
  noun: 'Yatırım satırı',
  audited: ['instrument', 'eligibility', 'fulfilledMinor'],
};

/** A correction leaves the investment under the obligation that it was made for. */
export function saveInvestment(input: InputOf<typeof girisYatirimKaydet>, ctx: HandlerContext) {
  const { companyId, fulfilledMinor, fulfilledBasis } = input;
  // For an edit the stored obligation wins and the one in the input is ignored. Only a new
  // investment takes it from the input.
  const obligationId = editedRecord(ctx, INVESTMENT, input)?.obligationId ?? input.obligationId;
  const obligation = requireOwned(ctx, girisVcObligations, { id: obligationId, companyId }, 'Yükümlülük');
  // Holds for corrections too: an investment under an archived obligation can't be changed until
  // the obligation is active again.
  if (obligation.status !== 'aktif')
    throw fieldError(
      'obligationId',
      'Arşivdeki yükümlülüğe yatırım eklenemez. Önce yükümlülüğü yeniden etkinleştirin.',
    );
  // An amount of 0 is a statement as well and needs its basis; only null, where nothing was
  // stated, goes without.
  if (fulfilledMinor !== null && !fulfilledBasis)
    throw fieldError(
      'fulfilledBasis',
      'Yerine getirilen yükümlülük tutarının dayanağını (dekont, fon payı belgesi) yazın.',
    );
  // The obligation is set after the spread, so that the one checked above is the one saved,
  // whatever the input named.
  return saveRecord(ctx, INVESTMENT, { ...input, obligationId });
}

const ASSET: RecordKind<typeof girisIpAssets> = {
  table: girisIpAssets,
  noun: 'Fikrî hak',
  audited: ['title', 'ipType', 'stage'],
};

/**
 * Follows the same project rule as a deal: a project newly chosen must be the company's own and
 * active, one already held may stay.
 */
export function saveAsset(input: InputOf<typeof girisFikriHakKaydet>, ctx: HandlerContext) {
  checkProject(ctx, input.companyId, input.projectId, editedRecord(ctx, ASSET, input));
  return saveRecord(ctx, ASSET, input);
}

/**
 * Returns nothing and throws unless the right belongs to the company and is active. Incomes and
 * tasks both pass through it before they are saved, also when they are only edited.
 */
function openAsset(ctx: HandlerContext, companyId: string, id: string): void {
  if (requireOwned(ctx, girisIpAssets, { id, companyId }, 'Fikrî hak').status !== 'aktif')
    throw fieldError('assetId', 'Arşivdeki fikrî hakka kayıt eklenemez. Önce hakkı yeniden etkinleştirin.');
}

const INCOME: RecordKind<typeof girisIpIncomes> = {
  table: girisIpIncomes,
  noun: 'Fikrî hak geliri',
  audited: ['kind', 'incomeOn', 'attributedMinor'],
};

export function saveIncome(input: InputOf<typeof girisIpGelirKaydet>, ctx: HandlerContext) {
  // As with investments, an edit stays under the right it was recorded for, and that right is the
  // one checked.
  const assetId = editedRecord(ctx, INCOME, input)?.assetId ?? input.assetId;
  openAsset(ctx, input.companyId, assetId);
  // The whole income may be attributed: of 50000, an attributed 50000 passes and 50001 is refused.
  // A missing attribution is compared as 0.
  if ((input.attributedMinor ?? 0) > input.amountMinor)
    throw fieldError('attributedMinor', 'Buluşa atfedilen kazanç, gelir tutarından büyük olamaz.');
  return saveRecord(ctx, INCOME, { ...input, assetId });
}

const TASK: RecordKind<typeof girisIpTasks> = {
  table: girisIpTasks,
  noun: 'Fikrî hak görevi',
  audited: ['kind', 'title', 'done'],
};

export function saveTask(input: InputOf<typeof girisIpGorevKaydet>, ctx: HandlerContext) {
  // A task can't be moved to another right by an edit either; the stored one is used for the check
  // and for the save.
  const assetId = editedRecord(ctx, TASK, input)?.assetId ?? input.assetId;
  openAsset(ctx, input.companyId, assetId);
  return saveRecord(ctx, TASK, { ...input, assetId });
}
