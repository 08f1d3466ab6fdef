// The records to which those of the deduction refer. Saving and reactivating ask for the same. What a record named
// before (`before`) it keeps, also when that has been archived since.
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi } from '#shared/errors/zv-error.ts';
import type { ArgeActivityKind, ArgePath } from '#shared/tesvik/arge/records.ts';
import { findById } from '../../db/history/save.ts';
import {
  argeIndCenters,
  destekAllocations,
  destekExpenses,
  destekParties,
  destekSupports,
  destekWorkplaces,
} from '../../db/schema/index.ts';
import type { ArgeCenterRow } from '../../db/stores/tesvik/arge/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { openParent } from '../../router/records.ts';

/**
 * The checks need nothing but the database, so code that has a `db` and no full request context
 * can run them too.
 */
type Reader = Pick<HandlerContext, 'db'>;

const FROM_LIST = 'Listeden geçerli bir kayıt seçin.';

/**
 * The company is part of the key, so the id alone isn't enough to open a centre. The error is tied
 * to `centerId`, the form field that named it.
 */
export const openCenter = (ctx: Reader, companyId: string, id: string): ArgeCenterRow =>
  openParent(
    ctx,
    argeIndCenters,
    { id, companyId },
    {
      field: 'centerId',
      noun: 'Merkez',
      archived: 'Arşivdeki merkez seçilemez. Önce merkezi yeniden etkinleştirin.',
    },
  );

export function checkWorkplace(
  { db }: Reader,
  { companyId, workplaceId }: { companyId: string; workplaceId: string | null },
  before: { workplaceId: string | null } | null,
): void {
  // No workplace is a valid choice, and an unchanged one isn't looked up again, so a record whose
  // workplace was archived since can still be saved. For a new record `before` is null, so
  // whatever id it names is checked.
  if (!workplaceId || workplaceId === before?.workplaceId) return;
  const workplace = findById({ db }, destekWorkplaces, workplaceId);
  // An unknown id gives `undefined` here, which also differs from `companyId`. It therefore gets
  // the same answer as another company's workplace, and the row is known to exist from here on.
  if (workplace?.companyId !== companyId)
    throw fieldError('workplaceId', bulunamadiIletisi('İşyeri kaydı', FROM_LIST));
  if (workplace.status !== 'aktif') throw fieldError('workplaceId', 'Arşivdeki işyeri seçilemez.');
}

interface LinkPath {
  companyId: string;
  centerId: string | null;
  beneficiaryPath: ArgePath;
  activityKind: ArgeActivityKind;
}

export function checkLinkPath(
  ctx: Reader,
  { companyId, centerId, beneficiaryPath, activityKind }: LinkPath,
): void {
  // Without a centre the two comparisons of its kind below are skipped, while the rules on the
  // activity still hold.
  const center = centerId && openCenter(ctx, companyId, centerId);
  if (center && beneficiaryPath === 'arge_merkezi' && center.centerKind !== 'arge_merkezi')
    throw fieldError('centerId', 'Ar-Ge merkezi yolu için bir Ar-Ge merkezi seçilmelidir.');
  if (center && beneficiaryPath === 'tasarim_merkezi' && center.centerKind !== 'tasarim_merkezi')
    throw fieldError('centerId', 'Tasarım merkezi yolu için bir tasarım merkezi seçilmelidir.');
  // The two centre paths divide the activities between them: `tasarim_merkezi` takes `tasarim`
  // alone, `arge_merkezi` takes whatever isn't `tasarim`. Other paths, such as `destekli_proje`,
  // may have either.
  if (beneficiaryPath === 'tasarim_merkezi' && activityKind !== 'tasarim')
    throw fieldError('activityKind', 'Tasarım merkezi yolunda faaliyet türü "Tasarım" olmalıdır.');
  if (beneficiaryPath === 'arge_merkezi' && activityKind === 'tasarim')
    throw fieldError(
      'activityKind',
      'Ar-Ge merkezi yolunda faaliyet türü "Araştırma ve geliştirme" ya da "Yenilik" olmalıdır; tasarım için tasarım merkezi ya da uygun destekli proje yolunu seçin.',
    );
}

interface OrderParties {
  companyId: string;
  projectId: string;
  ordererPartyId: string | null;
  performerPartyId: string | null;
}

export function checkOrderParties(
  { db }: Reader,
  order: OrderParties,
  before: Pick<OrderParties, 'ordererPartyId' | 'performerPartyId'> | null,
): void {
  for (const field of ['ordererPartyId', 'performerPartyId'] as const) {
    const id = order[field];
    // Each party is compared with its own former value, so replacing one doesn't bring up the
    // other that was archived meanwhile.
    if (!id || id === before?.[field]) continue;
    const party = findById({ db }, destekParties, id);
    // The company alone isn't enough: a party of another project of the same company is refused as
    // well.
    if (party?.companyId !== order.companyId || party.projectId !== order.projectId)
      throw fieldError(field, bulunamadiIletisi('Taraf kaydı bu projeye ait değil ya da', FROM_LIST));
    if (party.status !== 'aktif') throw fieldError(field, 'Arşivdeki taraf seçilemez.');
  }
  // This stands after the loop and ignores `before`, so a new performer who equals an unchanged
  // orderer is still caught. Two empty parties pass, because the first must be set.
  if (order.ordererPartyId && order.ordererPartyId === order.performerPartyId)
    throw fieldError('performerPartyId', 'Sipariş veren ve yapan taraf aynı kayıt olamaz.');
}

export function openExpense(ctx: Reader, companyId: string, id: string): void {
  const { status } = requireOwned(ctx, destekExpenses, { id, companyId }, 'Gider');
  if (status !== 'aktif') throw fieldError('expenseId', 'Arşivdeki giderin sınıfı yazılamaz.');
}

/** An active share that a grant takes of an expense or an asset. */
export function openAllocation(ctx: Reader, companyId: string, id: string): void {
  const allocation = requireOwned(ctx, destekAllocations, { id, companyId }, 'Tahsis');
  if (allocation.status !== 'aktif')
    throw fieldError('allocationId', 'Arşivdeki tahsis için karar yazılamaz.');
  if (allocation.sourceKind !== 'gider' && allocation.sourceKind !== 'varlik')
    throw fieldError(
      'allocationId',
      'İndirim tabanına etki kararı yalnız gider ve varlık tahsisleri için yazılır.',
    );
  // If the support isn't found, its kind is `undefined` and the allocation is refused like one
  // that isn't a grant's.
  if (findById(ctx, destekSupports, allocation.supportId)?.benefitKind !== 'hibe')
    throw fieldError('allocationId', 'İndirim tabanına etki kararı yalnız hibe tahsisleri için yazılır.');
}
