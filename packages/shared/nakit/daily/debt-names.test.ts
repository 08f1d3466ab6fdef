import { expect, test } from 'vitest';
import { isInterestAlone } from '../ekstre/interest.ts';
import { namerOf, paysProduct } from './debt-names.ts';

test.each([
  ['KREDİ KARTI ÖDEMESİ 5421****1234', 'Şirket kredi kartı', true],
  ['KART BORCU ÖDEME', 'Şirket kredi kartı', true],
  ['KREDİ KARTI AİDATI', 'Şirket kredi kartı', false],
  ['AKARYAKIT', 'Şirket kredi kartı', false],
  ['DOĞRUDAN BORÇLANDIRMA ÖDEMESİ', 'DBS', true],
  ['AKREDİTİFİ KAPAMA', 'Akreditif', true],
  ['EK HESAP TAHSİLATI', 'Kredili mevduat hesabı', true],
  ['GİDEN EFT KARTAL TEKSTİL', 'Şirket kredi kartı', false],
  ['TAKSİT TAHSİLATI ANAPARA VE FAİZ', 'Taksitli ticari kredi', true],
  ['TAKSİT TAHSİLATI ANAPARA+FAİZ+BSMV+KKDF', 'Taksitli ticari kredi', true],
  ['Kredi taksit tahsilatı (faiz+KKDF+BSMV)', 'Taksitli ticari kredi', true],
  ['TAKSİT TAHSİLATI ANAPARA + KÂR PAYI', 'Taksitli ticari kredi', true],
  ['KREDİ TAKSİT FAİZ TAHSİLATI', 'Taksitli ticari kredi', true],
  ['KREDİ KAPAMA KÂR PAYI DAHİL', 'Spot kredi', true],
  ['FİNANSMAN KÂR PAYI', 'Spot kredi', false],
  ['ROTATİF KREDİ DÖNEM FAİZİ', 'Rotatif kredi', false],
  ['TAKSİT GECİKME FAİZİ', 'Taksitli ticari kredi', false],
])('%s pays a debt of the kind %s: %s', (text, productType, isPaid) => {
  expect(paysProduct(text, productType)).toBe(isPaid);
});

test.each([
  ['3. TAKSİDİ (FAİZ 500,00)', false],
  ['ROTATİF KREDİ FAİZİ', true],
  ['KREDİ KAPAMA FAİZİ', true],
  ['TAKSİT GECİKME FAİZİ', true],
  ['KREDİ KAPAMA (FAİZ DAHİL)', false],
  ['KREDİ GERİ ÖDEME FAİZİYLE', false],
  ['FAİZSİZ KREDİ ÖDEMESİ', false],
])('“%s” is interest and nothing else: %s', (text, is) => {
  expect(isInterestAlone(text)).toBe(is);
});

test('a part of what was planned for a customs declaration is known by its number', () => {
  const names = namerOf({ bankId: null, counterparty: null, title: 'Gümrük vergileri 26341200IM00012345' });
  const movement = (text: string) => ({
    id: '',
    companyId: '',
    bankId: '',
    bankAccountId: '',
    accountLabel: '',
    txDate: '2025-11-20',
    amountMinor: -1,
    currency: 'TRY',
    standsAlone: false,
    text,
  });
  const isNamed = (text: string) => names(movement(text), false);
  expect(['GV 26341200IM00012345', 'GV 26341200IM00012399'].map(isNamed)).toEqual([true, false]);
});
