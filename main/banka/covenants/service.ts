/*
 * Connects the covenant contracts to the router. Listing goes through covenantListItems, while
 * create, update and status changes pass through one record writer and are then followed by a new
 * judgement of the company's covenants.
 */
import { PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { covenantContracts } from '#shared/contracts/banka/covenants.ts';
import { covenants } from '../../db/schema/index.ts';
import { type CovenantRow, listCovenants } from '../../db/stores/banka/covenants.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { assertBank } from '../records/references.ts';
import { listFilter, recordWriter } from '../records/writer.ts';
import { judgeCovenants } from './findings.ts';
import { covenantListItems } from './last-measurement.ts';
import { loansOn } from './measure.ts';

/**
 * The handlers for writing use constants that are set further down, so this may be called only
 * after the module has finished loading.
 */
export function registerCovenantService(router: Router): void {
  router.handle(covenantContracts.list, (input, ctx) =>
    covenantListItems(
      loansOn(ctx.db, todayOf(ctx)),
      listCovenants(ctx.db, listFilter(ctx, input, PLAIN_STATUSES)),
    ),
  );
  router.handle(covenantContracts.create, measuredAnew(covenantWriter.create));
  router.handle(covenantContracts.update, measuredAnew(covenantWriter.update));
  router.handle(covenantContracts.setStatus, measuredAnew(covenantWriter.setStatus));
}

/** Without the next analysis, what it says of the covenants is right at once. */
const measuredAnew =
  <Input>(write: (input: Input, ctx: HandlerContext) => CovenantRow) =>
  (input: Input, ctx: HandlerContext): CovenantRow => {
    // The write comes first, because the judgement needs the saved covenant's company and id. The
    // caller gets the covenant as the writer returned it.
    const covenant = write(input, ctx);
    judgeCovenants(ctx.repo, covenant.companyId, { changedId: covenant.id });
    return covenant;
  };

const covenantWriter = recordWriter({
  table: covenants,
  subject: 'Kovenant',
  open: ['aktif'],
  check: assertBank,
});
