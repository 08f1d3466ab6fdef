/*
 * Pins down which type a freely spelled product name is matched to, and which names count as cards
 * or as paying sellers.
 */
import { expect, test } from 'vitest';
import { findProductType, isCompanyCard, paysSellers } from './product-types.ts';

// A later “kredi” rules out an “akreditif”, but a letter's name may still end in “kredisi”;
// “karşılığı” after the letter makes it a loan without a type.
test.each([
  ['TEMİNAT MEKTUPLARI', 'Teminat mektubu'],
  ['Tem. Mektubu', 'Teminat mektubu'],
  ['Harici garanti', 'Teminat mektubu'],
  ['T.Mektubu', 'Teminat mektubu'],
  ['Garanti mektupları', 'Teminat mektubu'],
  ['Teminat mektubu kredisi', 'Teminat mektubu'],
  ['Çek yaprağı sorumluluğu', 'Çek kredisi'],
  ['Teminat mektubu karşılığı kredi', undefined],
  ['İthalat akreditifi', 'Akreditif'],
  ['Akreditif kredisi', undefined],
  ['Doğrudan borçlandırma sistemi', 'DBS'],
  ['Taksitli kredi', 'Taksitli ticari kredi'],
  ['Yatırım kredisi', undefined],
])('a product called “%s” is %s', (name, type) => {
  expect(findProductType(name)?.name).toBe(type);
});

// “Kartal” begins like “kart” and must not pass for a card.
test.each([
  ['Ticari kart', true],
  ['Bonus Business Card', true],
  ['Kartal kredi', false],
])('“%s” is a card: %s', (productType, is) => {
  expect(isCompanyCard({ productType })).toBe(is);
});

test.each([
  ['Makine leasingi', true],
  ['Finansal kiralama', true],
  ['Yatırım kredisi', false],
])('what “%s” lends goes to those who sell to the company: %s', (productType, does) => {
  expect(paysSellers({ productType })).toBe(does);
});
