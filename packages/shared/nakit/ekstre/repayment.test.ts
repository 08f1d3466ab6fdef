/*
 * Pins down which Turkish loan texts count as interest alone: a repayment that merely includes
 * interest, or an interest-free loan, must not.
 */
import { expect, test } from 'vitest';
import { isInterestAlone } from './repayment.ts';

test.each([
  ['ROTATİF KREDİ FAİZİ', true],
  ['KREDİ KAPAMA FAİZİ', true],
  ['TAKSİT GECİKME FAİZİ', true],
  ['KREDİ KAPAMA (FAİZ DAHİL)', false],
  ['KREDİ GERİ ÖDEME FAİZİYLE', false],
  ['FAİZSİZ KREDİ ÖDEMESİ', false],
])('“%s” is interest and nothing else: %s', (text, is) => {
  expect(isInterestAlone(text)).toBe(is);
});
