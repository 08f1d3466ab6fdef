/*
 * Ties each contract of the contribution ledger to the function that answers it: the view and the
 * declaration guide come from the ledger, while previews, additions and status changes of uses
 * come from uses.ts.
 */
import {
  tesvikGuide,
  tesvikLedger,
  tesvikUseAdd,
  tesvikUsePreview,
  tesvikUseStatus,
} from '#shared/contracts/tesvik/yatirim/katki.ts';
import type { Router } from '../../../router/router.ts';
import { declarationGuide, ledgerView } from './ledger.ts';
import { addUse, previewUse, setUseStatus } from './uses.ts';

export function registerLedgerHandlers(router: Router): void {
  router.handle(tesvikLedger, ledgerView);
  router.handle(tesvikUsePreview, previewUse);
  router.handle(tesvikUseAdd, addUse);
  router.handle(tesvikUseStatus, setUseStatus);
  router.handle(tesvikGuide, declarationGuide);
}
