import { PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { covenantContracts } from '#shared/contracts/banka/covenants.ts';
import { covenants } from '../../db/schema/index.ts';
import { listCovenants } from '../../db/stores/banka/covenants.ts';
import type { Router } from '../../router/router.ts';
import { assertBank } from '../records/references.ts';
import { listFilter, recordWriter } from '../records/writer.ts';
import { covenantListItems } from './last-measurement.ts';

export function registerCovenantService(router: Router): void {
  router.handle(covenantContracts.list, (input, ctx) =>
    covenantListItems(ctx.db, listCovenants(ctx.db, listFilter(ctx, input, PLAIN_STATUSES))),
  );
  router.handle(covenantContracts.create, covenantWriter.create);
  router.handle(covenantContracts.update, covenantWriter.update);
  router.handle(covenantContracts.setStatus, covenantWriter.setStatus);
}

const covenantWriter = recordWriter({
  table: covenants,
  subject: 'Kovenant',
  open: ['aktif'],
  check: assertBank,
});
