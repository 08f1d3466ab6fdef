/*
 * Pins how the shared text helpers write numbers, money, dates and percentages in Turkish style,
 * and how they read them back. The readers differ on purpose in what they accept: a lone point
 * groups thousands in a cell ("1.234" is 1234), stands before the decimals in an exchange rate
 * ("42.125"), and is refused in typed money unless it groups by three. Further blocks cover
 * calendar dates, number suffixes, party names and carried balances. The tests share no state, so
 * each can run alone.
 */
import { expect, test } from 'vitest';
import { addDays, daysBetween, isIsoDate, parseIsoDate, previousBusinessDay } from '../dates/iso-date.ts';
import { D } from '../money/decimal.ts';
import { isCarriedBalance } from './carried-balance.ts';
import { formatDate, formatDateTR, formatMonth } from './dates.ts';
import { formatCompactMoney, formatFileSize, formatMoney, formatPercent } from './display.ts';
import { readExchangeRate } from './exchange-rate.ts';
import { foldChars } from './folding.ts';
import { parseMoneyInput, tryParseDecimalText, tryParseMoneyText } from './money-input.ts';
import { parseNumberTR } from './number-cell.ts';
import { formatFraction, formatNumberTR } from './numbers.ts';
import { partyKey, sameParty } from './party-key.ts';
import { fractionToPercentText, percentTextToFraction } from './percent.ts';
import { possessiveSuffix, withPossessive } from './suffixes.ts';

// The formatters run while this table is built, so one that throws stops the whole file instead of
// failing a row. Rounding comes before the sign and the scale are chosen: "-0.004" becomes "0,00"
// without a minus, and -999950 moves up to "−1,0 mn" while 999949 stays at "999,9 bin". The minus
// written is the typographic one, not the hyphen.
test.each([
  [formatNumberTR('1234567.891', 2), '1.234.567,89'],
  [formatNumberTR('-0.005', 2), '−0,01'],
  [formatNumberTR('-0.004', 2), '0,00'],
  [formatNumberTR('999.995', 2), '1.000,00'],
  [formatNumberTR(12, 0), '12'],
  [formatNumberTR(123456, 0), '123.456'],
  [formatFraction('-0.1234'), '%−12,3'],
  [formatMoney('1234.5'), '1.234,50 ₺'],
  [formatMoney('-0.004'), '0,00 ₺'],
  [formatMoney(-50, 'USD'), '−50,00 $'],
  [formatMoney('1234.5', 'usd', { showCode: true }), '1.234,50 USD'],
  [formatMoney(null), '—'],
  [formatMoney('bozuk'), '—'],
  [formatPercent('0.125'), '%12,5'],
  [formatCompactMoney(1234567), '1,2 mn ₺'],
  [formatCompactMoney(-999950), '−1,0 mn ₺'],
  [formatCompactMoney(999949), '999,9 bin ₺'],
  [formatCompactMoney(999), '999 ₺'],
  [formatFileSize(512), '512 bayt'],
  [formatFileSize(1536), '1,5 KB'],
  [formatFileSize(2 ** 50), '1.024,0 TB'],
  [formatFileSize(Number.NaN), '—'],
  [formatDateTR('2025-03-07T10:00'), '07.03.2025'],
  [formatDateTR('Mart'), 'Mart'],
  [formatDate('2025-03-07'), '07.03.2025'],
  [formatDate(new Date(2025, 2, 7, 23, 59)), '07.03.2025'],
  [formatDate(''), '—'],
  [formatDate('bozuk'), '—'],
  [formatMonth('2025-03'), 'Mart 2025'],
  [fractionToPercentText('0.125'), '12,5'],
  [fractionToPercentText('0.1'), '10'],
  [fractionToPercentText('-0.0000001'), '0'],
  [fractionToPercentText('0.125', { style: 'veri' }), '12.500000'],
  [fractionToPercentText(null), ''],
  [foldChars('ÇIĞ İŞÖÜ ıâ'), 'cig isou ia'],
])('%s is written as %s', (written, expected) => {
  expect(written).toBe(expected);
});

// An expected null means an error, undefined an empty value without one, as for a lone dash.
// "1.234" is grouped, but "0.125" and "1234.567" are decimals, because no group of thousands
// starts with a lone zero or has four digits before the first point.
test.each([
  ['1.234,56', '1234.56'],
  ['1,234.56', '1234.56'],
  ['1,234', '1.234'],
  ['1,234,567', '1234567'],
  ['1.234', '1234'],
  ['0.125', '0.125'],
  ['.125', '0.125'],
  ['-0.125', '-0.125'],
  ['1.2345', '1.2345'],
  ['1234.567', '1234.567'],
  ['(1.500) TL', '-1500'],
  ['500-', '-500'],
  ['1,590,400.50+', '1590400.5'],
  ['+1.250', '1250'],
  ['–(500)', null],
  ['₺ 1 234,50', '1234.5'],
  ['—', undefined],
  ['−', undefined],
  ['1 234 567,89', '1234567.89'],
  ["1'234.50", '1234.5'],
  ['1.250,-', '1250'],
  ['55  86.521', null],
  ['250\n300', null],
  ['250 TL\n300 TL', null],
  ['1,5 250', null],
  ['−1.234,50 ₺', '-1234.5'],
  ['1.234,50−', '-1234.5'],
  ['\u20111.234,50', '-1234.5'],
  [1 / 3, '0.333333'],
])('the cell %s holds %s', (cell, value) => {
  const read = parseNumberTR(cell);
  // toEqual passes over undefined properties, so a good reading may carry an undefined error or
  // none at all.
  if (value === null) expect(read).toEqual({ value: null, error: `Sayı olarak okunamadı: "${cell}"` });
  else expect(read).toEqual({ value: value === undefined ? null : D(value) });
});

// These texts mix or misplace separators, so two readings compete and an error is better than a
// wrong amount. The message quotes the cell untrimmed, as the spaces in the first text show.
test('a cell that the rules cannot settle is not guessed', () => {
  for (const text of [' 1.23.456 ', '1,250,00', '12,345,67', '0,125,000', '1.25,50', '1,23.45', '0.125,50'])
    expect(parseNumberTR(text)).toEqual({ value: null, error: `Belirsiz sayı biçimi: "${text}"` });
  // A digit group after a second comma makes this unreadable, not ambiguous, so the other message
  // is due.
  expect(parseNumberTR('1.234,56,7').error).toBe('Sayı olarak okunamadı: "1.234,56,7"');
  expect(parseNumberTR('12345678901234567890').error).toContain('büyük');
  // Infinity has the type number and still must not pass as one.
  expect(parseNumberTR(Number.POSITIVE_INFINITY).error).toBe('Sayısal olmayan değer');
  expect(parseNumberTR(new Date(0)).error).toBe('Desteklenmeyen hücre türü');
});

// Amounts come back as a bigint of kuruş: "1234,5" is 1234.50 lira and so 123450n. A blank field
// gives null, which keeps "nothing typed" apart from zero.
test.each([
  ['1.234,56 ₺', 123456n],
  ['1234,5', 123450n],
  ['1 234 567,5', 123456750n],
  ['TL 1.234,56', 123456n],
  ['1.234,56 TL', 123456n],
  [',5', 50n],
  ['−5', -500n],
  ['  ', null],
])('the typed amount "%s"', (text, minor) => {
  expect(parseMoneyInput(text)).toBe(minor);
});

// Each refusal has a message for its own mistake. "90.071.992.547.409,92" is 9007199254740992
// kuruş, one more than Number.MAX_SAFE_INTEGER. "-5" is refused here, though parseMoneyInput above
// reads a negative amount.
test.each([
  ['12.34', 'Binlik ayırıcı nokta üçlü gruplarda yazılmalıdır (1.234,56); kuruş için virgül kullanın.'],
  ['0.125', 'Binlik ayırıcı nokta üçlü gruplarda yazılmalıdır (1.234,56); kuruş için virgül kullanın.'],
  ['1,234', 'Tutarda kuruş için en fazla iki hane yazılabilir (örneğin 1.234,56).'],
  ['abc', 'Tutar 1.234,56 biçiminde yazılmalıdır (binlik ayırıcı nokta, kuruş için virgül).'],
  ['-', 'Tutar 1.234,56 biçiminde yazılmalıdır.'],
  ['90.071.992.547.409,92', 'Tutar çok büyük.'],
  ['-5', 'Tutar negatif olamaz.'],
  ['1500 2750', 'Bu alan tek bir sayı alır; birden çok sayı yazılı (örneğin 1.234,56).'],
  ['250,00 300,00', 'Bu alan tek bir sayı alır; birden çok sayı yazılı (örneğin 1.234,56).'],
])('the typed amount "%s" is refused', (text, message) => {
  expect(tryParseMoneyText(text)).toEqual({ ok: false, message });
});

test('a number field gives plain decimal text', () => {
  // Four decimals are allowed here, and the trailing zero is dropped from the result.
  expect(tryParseDecimalText('1.234,5060', 4)).toEqual({ ok: true, value: '1234.506' });
  expect(tryParseDecimalText('0', 2, { positive: true })).toMatchObject({
    message: 'Tutar sıfırdan büyük olmalıdır.',
  });
});

test('a lone point in an exchange rate stands before the decimals', () => {
  // With both separators present the point groups thousands, so "1.234,56" is read but "1,234.56"
  // is not; zero is no rate either.
  expect(
    ['42.125', '0.245', '41,9277', '1.234,56', '1,234.56', '12.34,5', '0'].map(readExchangeRate),
  ).toEqual(['42.125', '0.245', '41.9277', '1234.56', null, null, null]);
});

test('a typed percentage becomes a fraction', () => {
  // The arrow function keeps the index that map passes from landing in the options parameter.
  expect(['12,5', '%12.5', ' 0 % '].map((text) => percentTextToFraction(text))).toEqual([
    '0.125000',
    '0.125000',
    '0.000000',
  ]);
  // A negative percentage is read only when signed is set; without it the caller's negativeMessage
  // is thrown, as below.
  expect(percentTextToFraction('−5', { signed: true })).toBe('-0.050000');
  expect(percentTextToFraction('')).toBeNull();
  expect(() => percentTextToFraction('-5', { negativeMessage: 'Eksi olmaz.' })).toThrow('Eksi olmaz.');
  // "12,34567" would need seven places as a fraction, one more than the results carry. The second
  // argument of expect names the text that failed in the loop.
  for (const text of ['12,34567', '1.234,5', 'on'])
    expect(() => percentTextToFraction(text, { invalidMessage: 'Olmadı.' }), text).toThrow('Olmadı.');
});

test('dates are real calendar days', () => {
  // isIsoDate takes the text as it stands, so a leading space fails, while parseIsoDate below
  // trims first.
  expect(['2024-02-29', '2025-02-29', ' 2025-01-01', '1025-01-01', 20250101].map(isIsoDate)).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
  expect(parseIsoDate(' 2025-01-01 ')).toBe(Date.UTC(2025, 0, 1));
  expect(parseIsoDate('2024-02-30')).toBeNull();
  expect(addDays('2024-02-28', 2)).toBe('2024-03-01');
  // The result is the second date minus the first, hence negative when they run backwards.
  expect(daysBetween('2025-03-31', '2025-03-01')).toBe(-30);
  // 10 March 2025 is a Monday, so the step back skips the weekend to Friday.
  expect(previousBusinessDay('2025-03-10')).toBe('2025-03-07');
});

test('numbers take the suffix of their Turkish name', () => {
  expect([0, 25, 40, 100, 1_000_000, 9].map(possessiveSuffix).join('')).toBe('ıiıüiu');
  expect([3, 6, 20].map(withPossessive)).toEqual(["3'ü", "6'sı", "20'si"]);
});

// Dots, legal forms and trade abbreviations must not split one party in two, nor must spellings
// such as "Makina" and "MAKİNE".
test.each([
  ['S.G.K.', 'SGK'],
  ['B.S.H. Ev Aletleri San. ve Tic. A.Ş.', 'BSH Ev Aletleri'],
  ['Ege Gıda San.Tic.Ltd.Şti.', 'EGE GIDA A.Ş'],
  ['S.S. Ada Konut Kooperatifi', 'Ada Konut Kooperatifi'],
  ['Ege Makina İnş. Ltd. Şti.', 'EGE MAKİNE İNŞAAT SAN. VE TİC. LTD. ŞTİ.'],
])('%s and %s are one party', (one, other) => {
  expect(partyKey(one)).toBe(partyKey(other));
});

// sameParty is looser than equal keys: an added word such as "Dağıtım" is tolerated, but "Deniz"
// does not match inside "Denizli", and a missing name matches nobody.
test.each([
  ['Anadolu Gıda Ltd. Şti.', 'Anadolu Gıda Dağıtım A.Ş.', true],
  ['ANADOLU GIDA PAZ.', 'Anadolu Gıda Pazarlama Ltd. Şti.', true],
  ['Anadolu Gıda', 'Anadolu Market', false],
  ['Deniz', 'Denizli Tekstil', false],
  [null, 'Deniz', false],
])('the cheque of “%s” may be for what “%s” owes: %s', (one, other, same) => {
  // Both orders are tried because the answer must not depend on which name comes first.
  expect([sameParty(one, other), sameParty(other, one)]).toEqual([same, same]);
});

// The word alone does not decide: "devir" and "nakil" also name a handover or a removal, so the
// words around them count.
test.each([
  ['Devir', true],
  ['01.01.2025 devir', true],
  ['Önceki aydan devir', true],
  ['Ocak devri', true],
  ['Önceki yıldan nakil', true],
  ['31.12.2025 bakiyesi', true],
  ['Kalan bakiye', false],
  ['Ev nakil bedeli', false],
  ['Çek devri', false],
  ['İşyeri devir bedeli', false],
  ['Açılış organizasyonu', false],
])('“%s” carries a balance: %s', (description, is) => {
  expect(isCarriedBalance(description)).toBe(is);
});
