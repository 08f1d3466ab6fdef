/*
 * Checks, with tables of bank texts, whether a movement pays or names a given debt. The first two
 * tables go through `paysProduct` and `isInterestAlone`, which judge by the wording, the former
 * with the product type beside it. The last two build a matcher with `namerOf` from a debt's
 * counterparty and title, then hand it one movement at a time.
 */
import { expect, test } from 'vitest';
import { isInterestAlone } from '../ekstre/interest.ts';
import { namerOf, paysProduct } from './debt-names.ts';

/**
 * The matchers below are built without a bank, so they read nothing but `text`; the other values
 * merely complete the type.
 */
const movementOf = (text: string) => ({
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

// The false rows mark the borders: “AİDATI” is a charge on the card and no repayment, and “KARTAL”
// in a firm's name must not pass for “KART”. Interest within an instalment counts as a part of the
// plan, while “GECİKME FAİZİ” by itself does not.
test.each([
  ['KREDİ KARTI ÖDEMESİ 5421****1234', 'Şirket kredi kartı', true],
  ['KART BORCU ÖDEME', 'Şirket kredi kartı', true],
  ['BUSINESS KART OTOMATİK ÖDEME', 'Şirket kredi kartı', true],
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

// The word for interest isn't enough: beside an instalment, as included (“DAHİL”), with a suffix
// (“FAİZİYLE”) or negated (“FAİZSİZ”), it leaves the text about the loan itself.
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

// The title is the same for all rows, so the counterparty or the title's number decides. The
// number in the second row differs from it in the last two digits alone, and that must be enough
// to refuse it.
test.each([
  ['a customs declaration by its number', null, 'GV 26341200IM00012345', true],
  ['no other declaration', null, 'GV 26341200IM00012399', false],
  ['a German firm without its dots', 'Müller Möbel GmbH', 'GELEN SWIFT MUELLER MOEBEL GMBH', true],
  ['a firm without its accents', 'Kärcher Genève', 'GELEN SWIFT KAERCHER GENEVE', true],
  [
    'an institution by the name that it shortens',
    'TÜBİTAK',
    'Gelen EFT TÜRKİYE BİLİMSEL VE TEKNOLOJİK ARAŞ',
    true,
  ],
  ['a firm whose name the bank shortens', 'Toros İnşaat Taahhüt Ltd. Şti.', 'HAVALE TOROS İNŞAAT LTD', true],
  ['no other firm of its trade', 'Toros İnşaat Taahhüt Ltd. Şti.', 'HAVALE GÖKTAŞ İNŞAAT TAAHHÜT', false],
  ['no other of that country', 'TÜBİTAK', 'Gelen EFT TÜRKİYE PETROLLERİ A.O.', false],
])('a part of what was planned is known for %s', (_, counterparty, text, isNamed) => {
  // With `isWhole` false the title's words aren't tried as a party's name.
  const names = namerOf({ bankId: null, counterparty, title: 'Gümrük vergileri 26341200IM00012345' });
  expect(names(movementOf(text), false)).toBe(isNamed);
});

test.each([
  [true, true],
  [false, false],
])('“MUHSGK” names the premiums where the whole amount tells, too (%s): %s', (isWhole, isNamed) => {
  // The title asks for premiums while the text is read as `muhtasar`; that pair is accepted just
  // where `isWhole` is true.
  const names = namerOf({ bankId: null, counterparty: null, title: 'SGK primi Kasım' });
  expect(names(movementOf('MUHSGK ÖDEMESİ'), isWhole)).toBe(isNamed);
});
