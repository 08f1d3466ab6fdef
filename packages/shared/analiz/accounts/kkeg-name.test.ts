/*
 * Checks namesKkeg with pairs of names that share words but differ in the answer.
 */
import { expect, test } from 'vitest';
import { namesKkeg } from './kkeg-name.ts';

// “%70” cancels the match on “kısıtlaması”; “%30” alone counts only beside a word for a car.
test.each([
  ['K.K.E.G.', true],
  ['BELGESİZ GİDERLER', true],
  ['FATURASIZ HAT GİDERLERİ', false],
  ['ORTAKLARIN ŞAHSİ HARCAMALARI', true],
  ['ORTAK ÖZEL GİDERLERİ', true],
  ['ORTAK ALAN ÖZEL GÜVENLİK GİDERLERİ', false],
  ['TAŞIT GİDER KISITLAMASI', true],
  ['GİDER KISITLAMASINA TABİ TAŞIT GİDERLERİ', false],
  ['BİNEK OTO GİDER KISITLAMASI %70', false],
  ['BİNEK ARAÇ GİDERLERİ (%30 KABUL EDİLMEYEN)', true],
  ['%30 BİNEK OTO YAKIT', true],
  ['SGK TARAFINDAN KABUL EDİLMEYEN FATURALAR', false],
])('“%s” names what may not be deducted: %s', (name, is) => {
  expect(namesKkeg(name)).toBe(is);
});
