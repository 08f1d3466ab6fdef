/*
 * Binds the shared parent lookup to two tables, so that a refusal lands on the form field that
 * carried the id, clientId or workItemId, with the noun and the archive message that fit it.
 */
import { ofisClients, ofisWorkItems } from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { openParent } from '../../router/records.ts';

export const openClient = (
  ctx: HandlerContext,
  { clientId: id, companyId }: { clientId: string; companyId: string },
) =>
  openParent(
    ctx,
    ofisClients,
    { id, companyId },
    {
      field: 'clientId',
      noun: 'Mükellef kaydı',
      archived: 'Arşivdeki mükellef seçilemez. Önce yeniden etkinleştirin.',
    },
  );

export const openWork = (ctx: HandlerContext, id: string, companyId: string) =>
  openParent(
    ctx,
    ofisWorkItems,
    { id, companyId },
    { field: 'workItemId', noun: 'Dönem işi', archived: 'Arşivdeki dönem işi seçilemez.' },
  );
