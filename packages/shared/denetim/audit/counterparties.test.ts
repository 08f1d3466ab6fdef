/*
 * Checks how pairCounterparties matches ledger rows with saved ones, comparing by object identity
 * through the returned map.
 */
import { expect, test } from 'vitest';
import { pairCounterparties } from './counterparties.ts';

const row = (ledgerKey: string | null, name: string) => ({ ledgerKey, name });

test('a counterparty that was typed before its ledger came is counted once, however it is spelled', () => {
  const ledger = [
    row('320.01', 'DEMİR TİCARET LİMİTED ŞİRKETİ'),
    row('320.02', 'ADA SANAYİ A.Ş.'),
    row('320.03', 'ADA TİCARET A.Ş.'),
    row('320.04', 'KAYA'),
  ];
  const saved = [
    row(null, 'Ada Ticaret A.Ş.'),
    row(null, 'Demir Tic. Ltd. Şti.'),
    row(null, 'Kaya'),
    row('320 04', 'KAYA'),
    row(null, 'Yıldız'),
  ];
  const { savedOf, left } = pairCounterparties(ledger, saved);
  // ADA SANAYİ stays unpaired although it shares its first word with ADA TİCARET. KAYA takes
  // saved[2], typed without a code, ahead of saved[3], which bears its code.
  expect(ledger.map((one) => savedOf.get(one))).toEqual([saved[1], undefined, saved[0], saved[2]]);
  // saved[3] is unpaired too, yet not left over, since its code 320 04 is in the ledger as 320.04.
  expect(left).toEqual([saved[4]]);
});

test('a mark stays with its firm when the accounts are numbered anew, and with its account when the firm is renamed', () => {
  const ledger = [row('320.01', 'ADA'), row('320.02', 'DEMİR'), row('320.03', 'KAYA HOLDİNG')];
  // The first two codes are swapped between firms; the third keeps its code under another name.
  const saved = [row('320.01', 'DEMİR'), row('320.02', 'ADA'), row('320.03', 'KAYA')];
  const { savedOf } = pairCounterparties(ledger, saved);
  expect(ledger.map((one) => savedOf.get(one))).toEqual([saved[1], saved[0], saved[2]]);
});
