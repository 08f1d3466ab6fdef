/*
 * Runs the related party form's `start` and `finish` in turn, without rendering, to check which
 * ledger rows are saved.
 */
import { expect, test } from 'vitest';
import type { AuditInputs } from '#shared/contracts/denetim/audit-risk.ts';
import { FORMS } from './definitions.ts';

test('a changed relation of a ledger row is saved, and stays when the form is saved again', () => {
  const ledgerRow = {
    ledgerKey: 'ortak:1',
    name: 'Ada',
    relation: 'Ortak',
    direction: 'borc_alma',
    amountMinor: 100,
    abroad: false,
    documented: 'bilinmiyor',
    interestCharged: 'bilinmiyor',
    priceDeviation: null,
  };
  // Only `relatedParties` is filled because the form's `start` reads nothing else of the inputs,
  // hence the cast.
  const inputsWith = (relation: string) =>
    ({ relatedParties: { rows: [{ ...ledgerRow, relation }] } }) as unknown as AuditInputs;
  const { start, finish } = FORMS.iliskili;
  const save = (stored: unknown, shown: string, typed: string) =>
    finish?.(
      (start?.(stored, inputsWith(shown)).rows ?? []).map((row) => ({ ...row, relation: typed })),
      {},
    );
  // Relation unchanged and no mark beyond 'bilinmiyor': the row is left out.
  expect(save(undefined, 'Ortak', 'Ortak')).toEqual({ rows: [] });
  const changed = save(undefined, 'Ortak', 'Ortağın eşi');
  expect(changed).toMatchObject({ rows: [{ relation: 'Ortağın eşi' }] });
  // Here the ledger row already shows the new relation, so nothing differs. It is kept because its
  // `ledgerKey` is among the stored rows.
  expect(save(changed, 'Ortağın eşi', 'Ortağın eşi')).toMatchObject({ rows: [{ relation: 'Ortağın eşi' }] });
});
