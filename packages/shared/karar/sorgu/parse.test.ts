/*
 * Runs whole questions through `parseFinanceQuery` with a fixed day and a fixed set of names, and
 * compares the status, the filter and the words left aside. The names are chosen to collide with
 * each other and with ordinary words, so a change in tokenizing, alias building, period reading or
 * word lists can show up in the same table. Each row is one question and stands alone. Since the
 * day is passed in, the expected dates don't depend on the clock.
 */
import { expect, test } from 'vitest';
import { parseFinanceQuery } from './parse.ts';

/**
 * "Deniz" is both a company without its legal form and a bank's short name, so alone it is
 * ambiguous, while "deniz bankası" can only be the bank. "AY" and "30" are codes that also read as
 * a month word and a number. "Garanti" begins a company's name and is what remains of a bank's, so
 * it counts for neither without a further word.
 */
const NAMES = {
  companies: [
    { id: 'tekstil', code: 'AT', name: 'Anadolu Tekstil Sanayi ve Ticaret A.Ş.' },
    { id: 'gida', code: null, name: 'Anadolu Gıda Ltd. Şti.' },
    { id: 'deniz', code: null, name: 'Deniz A.Ş.' },
    { id: 'ada', code: 'ADA', name: 'Ada Yapı Malzemeleri Ltd. Şti.' },
    { id: 'ay', code: 'AY', name: 'Ay Makine A.Ş.' },
    { id: 'otuz', code: '30', name: 'Bora A.Ş.' },
    { id: 'garanti', code: null, name: 'Garanti Tekstil A.Ş.' },
  ],
  banks: [
    { id: 'ziraat', name: 'T.C. Ziraat Bankası A.Ş.', shortName: null },
    { id: 'is', name: 'Türkiye İş Bankası A.Ş.', shortName: 'İş Bankası' },
    { id: 'yapikredi', name: 'Yapı ve Kredi Bankası A.Ş.', shortName: 'Yapı Kredi' },
    { id: 'garantibank', name: 'Türkiye Garanti Bankası A.Ş.', shortName: 'Garanti BBVA' },
    { id: 'denizbank', name: 'Denizbank A.Ş.', shortName: 'Deniz' },
  ],
};

const days = (first: string, last: string) => ({ period: { first, last } });

// The columns are question, status, expected part of the filter, and ignored words. A `null`
// filter means that the question must be refused. For the month rows, the day is in October 2026:
// "eylül" is one month back and stays in 2026, but "nisan" is exactly six months back and already
// means April 2027.
test.each<[string, string, object | null, string[]?]>([
  [
    'Ziraat’in martta $ taksitleri',
    'tam',
    { bankId: 'ziraat', currency: 'USD', kinds: ['taksit'], ...days('2027-03-01', '2027-03-31') },
  ],
  [
    'ANADOLU GIDANIN bu ayki ödemeleri',
    'tam',
    { companyId: 'gida', kinds: ['odeme'], ...days('2026-10-01', '2026-10-31') },
  ],
  [
    '30 gün içinde vadesi gelen çekler ve teminatlar',
    'tam',
    { companyId: null, kinds: ['cek', 'teminat'], ...days('2026-10-15', '2026-11-13') },
  ],
  ['ekimde vadesi geçen taksit ödemeleri', 'tam', { kinds: ['taksit'], ...days('2026-10-01', '2026-10-14') }],
  ['20 güne kadar ne kadar ödeme var?', 'tam', { kinds: ['odeme'], ...days('2026-10-15', '2026-11-03') }],
  ['deniz bankasının taksitleri', 'tam', { companyId: null, bankId: 'denizbank', kinds: ['taksit'] }],
  ['iş bankasının taksitleri', 'tam', { bankId: 'is', kinds: ['taksit'] }],
  ['Ada Yapı çekleri', 'tam', { companyId: 'ada', bankId: null }],
  ['Ada Yapı Kredi çekleri', 'tam', { companyId: 'ada', bankId: 'yapikredi' }],
  ['Garanti bankası taksitleri', 'tam', { companyId: null, bankId: 'garantibank' }],
  ['gelecek ay çekler', 'tam', { companyId: null, ...days('2026-11-01', '2026-11-30') }],
  ['AY çekleri', 'tam', { companyId: 'ay' }],
  ['teminat mektupları', 'tam', { kinds: ['teminat'] }],
  ['bugünden itibaren 10 gün', 'tam', { kinds: ['odeme'], ...days('2026-10-15', '2026-10-24') }],
  ['ocaktan itibaren ödemeler', 'desteklenmiyor', null, ['itibaren']],
  ['gecikmede olan taksitler', 'tam', { kinds: ['taksit'], ...days('1900-01-01', '2026-10-14') }],
  ['marta kadar ödemeler', 'desteklenmiyor', null, ['kadar']],
  ['TL olmayan taksitler', 'desteklenmiyor', null, ['olmayan']],
  ['eylül ödemeleri', 'tam', days('2026-09-01', '2026-09-30')],
  ['nisan ödemeleri', 'tam', days('2027-04-01', '2027-04-30')],
  ['şubat 2028', 'tam', { kinds: ['odeme'], ...days('2028-02-01', '2028-02-29') }],
  ['Anadolu dolar euro çekleri', 'kismi', { companyId: null, currency: 'USD' }, ['Anadolu']],
  ['bu ay ve gelecek ay ödemeleri', 'kismi', { kinds: ['odeme'], ...days('2026-10-01', '2026-10-31') }],
  ['bugünden başlayan 30 gün çekler', 'kismi', days('2026-10-15', '2026-11-13'), ['başlayan']],
  ['bu ayki ve geciken ödemeler', 'kismi', days('1900-01-01', '2026-10-14')],
  ['önümüzdeki aylarda taksitler', 'desteklenmiyor', null],
  ['haziran 2027 yılı taksitleri', 'tam', days('2027-06-01', '2027-06-30')],
  ['bu haftaki taksitler', 'desteklenmiyor', null, ['bu', 'haftaki']],
  ['bu ayki vergi ödemeleri', 'desteklenmiyor', null, ['vergi']],
  ['Alınan çekler', 'tam', { kinds: ['cek'], cheques: 'cek_alinan' }],
  ['yazılan çekleri göster', 'tam', { kinds: ['cek'], cheques: 'cek_yazilan' }],
  ['alınan ve yazılan çekler', 'tam', { kinds: ['cek'], cheques: null }],
  ['alınan teminatlar', 'kismi', { kinds: ['teminat'] }, ['alınan']],
  ['Deniz taksitleri', 'kismi', null],
  ['ödenen taksitler', 'desteklenmiyor', null, ['ödenen']],
  ['constructor', 'desteklenmiyor', null, ['constructor']],
])('%s', (text, status, filter, ignored = []) => {
  // `toMatchObject` lets the filter hold more fields than a row names, but compares arrays in
  // full. A row without a fourth column thus demands that no word was ignored.
  expect(parseFinanceQuery(text, '2026-10-15', NAMES)).toMatchObject({ status, filter, ignored });
});
