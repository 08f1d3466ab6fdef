/*
 * Gives suggestFields six decimal columns, of which BORC_TL scores 114 by matching "borctl"
 * exactly and BORC_DVZ only 78 by starting with "borc".
 */
import { expect, test } from 'vitest';
import { suggestFields } from './suggestions.ts';

test('amounts in lira go before those in another currency', () => {
  const names = ['ALACAK_DVZ', 'ALACAK_TL', 'BORC_DVZ', 'BORC_TL', 'TUTAR_DVZ', 'TUTAR_TL'];
  const columns = names.map((name) => ({ name, dataType: 'decimal', nullable: true }));
  const table = { schema: 'dbo', table: 'MUHFIS', rowEstimate: 1, columns };
  expect(suggestFields(table, ['debit', 'credit', 'amount'])).toEqual({
    debit: 'BORC_TL',
    credit: 'ALACAK_TL',
    amount: 'TUTAR_TL',
  });
});
