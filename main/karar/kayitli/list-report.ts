// What the lists of saved trials and of investment cases share.
import { type ReportParamSpec, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { labelOptions } from '#shared/text/options.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { companyIdsInReach } from '../../router/context.ts';
import { companyNames } from './stored.ts';

/**
 * The keys are read back by name: listScope takes 'sirket' and 'arsivdekiler', while the report
 * builder takes 'arac' itself, so a key has to change in both places at once.
 */
export const listParams = (toolLabels: Readonly<Record<string, string>>): ReportParamSpec[] => [
  {
    key: 'sirket',
    label: 'Şirket',
    type: 'sirket',
    hint: 'Seçilmezse yetkili olduğunuz bütün şirketler alınır.',
  },
  { key: 'arac', label: 'Araç', type: 'secim', options: labelOptions(toolLabels) },
  { key: 'arsivdekiler', label: 'Arşivdekileri dahil et', type: 'evetHayir', defaultValue: false },
];

/**
 * Checks access to a chosen company first, then turns the choice into the ids that both the filter
 * and the name lookup use.
 */
export function listScope(params: ReportParams, ctx: ReportBuildContext) {
  const companyId = textParam(params, 'sirket');
  if (companyId) ctx.assertCompanyAccess(companyId);
  const companyIds = companyIdsInReach(ctx, companyId);
  // Compared with true itself, so a missing or non-boolean value leaves archived records out.
  const archived = params.arsivdekiler === true;
  const names = companyNames(ctx.db, companyIds);
  return {
    companyId,
    filter: { companyIds, statuses: archived ? [] : (['aktif'] as const) },
    archiveLine: { label: 'Arşiv', value: archived ? 'Dahil' : 'Hariç' },
    /** Also notes the company: only who reaches it may see the saved file. */
    nameOf(id: string): string {
      ctx.assertCompanyAccess(id);
      // An id without a name in the map gets a general word instead of an empty cell.
      return names.get(id) ?? 'Şirket';
    },
  };
}

/**
 * Whatever is not 'aktif' reads as archived, an unknown status included.
 */
export const statusText = (status: string): string => (status === 'aktif' ? 'Aktif' : 'Arşivde');
