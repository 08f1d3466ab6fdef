/*
 * Checks sellsToHouseholds by pairing a seller's name with the buyer's trade, as the same shop can
 * serve one client's home and another's business.
 */
import { expect, test } from 'vitest';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { sellsToHouseholds } from './household-sellers.ts';

/**
 * Its digits, 432201, match no seller's trades, so a false beside this code comes from the words
 * of the name alone.
 */
const PLUMBER = '43.22.01';

// A clear word outweighs one of another trade, a vague one doesn't: with İNŞAAT in both names,
// KOLEJİ still gives true and TURİZM gives false.
test.each([
  ['LC WAIKIKI MAĞAZACILIK A.Ş.', PLUMBER, true],
  ['LC WAIKIKI MAĞAZACILIK A.Ş.', '47.71.03', false],
  ['NETFLIX', '47.22.01', true],
  ['ETS TUR', PLUMBER, true],
  ['DIGITURK', '56.30.02', false],
  ['LC WAIKIKI MAĞAZACILIK A.Ş.', '47.11.01', true],
  ['ÖZEL BAHAR KOLEJİ EĞİTİM İNŞAAT A.Ş.', PLUMBER, true],
  ['ACIBADEM HASTANESİ', PLUMBER, true],
  ['JOKER BEBEK A.Ş.', PLUMBER, true],
  ['GRATİS KOZMETİK A.Ş.', '96.21.02', false],
  ['SETUR TURİZM A.Ş.', PLUMBER, true],
  ['AK GIDA TURİZM İNŞAAT LTD. ŞTİ.', PLUMBER, false],
  ['MİGROS TİCARET A.Ş.', PLUMBER, true],
  ['MİGROS TİCARET A.Ş.', '56.29.01', false],
  ['KOÇTAŞ YAPI MARKETLERİ', PLUMBER, false],
  ['İSTİKBAL MOBİLYA', PLUMBER, true],
  ['EGE OFİS MOBİLYA', PLUMBER, false],
  ['BAŞKENT ELEKTRİK PERAKENDE SATIŞ A.Ş.', PLUMBER, false],
  ['GÜVEN OSGB SAĞLIK HİZMETLERİ', PLUMBER, false],
  ['EGE TÜTÜN MARKET', PLUMBER, true],
  ['EGE TÜTÜN MARKET', '47.62.01', false],
  ['AK TÜTÜN TURİZM GIDA', '47.26.01', false],
])('%s sells to the household of somebody with the trade %s: %s', (name, naceCode, may) => {
  expect(sellsToHouseholds(normalizeImportText(name), naceCode)).toBe(may);
});

test('an optician without a trade on his card buys lenses to sell them', () => {
  // Without a code the seller's pattern is tried on the buyer's name, where optik matches too.
  expect(sellsToHouseholds('mercek optik a s', null, 'optik goz')).toBe(false);
  expect(sellsToHouseholds('mercek optik a s', null, 'ali er')).toBe(true);
});
