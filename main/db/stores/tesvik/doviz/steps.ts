import { isYuruyenIslem } from '#shared/parametre/doviz/islem-turleri.ts';
import type { Db } from '../../../connection.ts';
import { findById } from '../../../history/save.ts';
import { ddTransactions } from '../../../schema/index.ts';
import { findDdDocument } from './documents.ts';
import { listDdPayments } from './payments.ts';

/** What a sale's task is about beside its papers, which are named by their codes. */
const PAYMENT_STEP = 'odeme';
export const ddStepKey = (saleId: string, document: string | null): string =>
  `${saleId}:${document ?? PAYMENT_STEP}`;

/** Whether nothing is left to do: the paper is signed, the support paid, or the sale came to nothing. */
export function isDdStepOver(db: Db, key: string): boolean {
  const [saleId = '', step = ''] = key.split(':');
  const sale = findById({ db }, ddTransactions, saleId);
  if (!sale || sale.status === 'arsiv' || !isYuruyenIslem(sale.state)) return true;
  return step === PAYMENT_STEP
    ? listDdPayments(db, [saleId]).some(({ kind }) => kind === 'odendi')
    : findDdDocument(db, saleId, step)?.docState === 'kayitli';
}
