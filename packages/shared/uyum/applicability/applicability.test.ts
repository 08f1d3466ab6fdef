/*
 * Checks the applicability table and the lookups built on it: one item for one kind of books, an
 * audit scenario with the data it reads, and the share over a list of items. Many expectations
 * hold Turkish sentences that the row builders put together, so a reworded reason or a changed
 * builder shows up here as well.
 */
import { expect, test } from 'vitest';
import { BOOK_TYPE_CODES } from '../../sirket/companies/book-types.ts';
import {
  APPLICABILITY_ROWS,
  applicabilityOf,
  applicabilityShare,
  applicabilityTag,
} from './applicability.ts';
import { auditScenarioApplicability } from './audit-scenarios.ts';

test('every item stands in the table once and applies in full to balance-sheet books', () => {
  // Rows are looked up through a map by code, where a repeated code would silently replace the
  // earlier row; the set's size reveals it.
  expect(new Set(APPLICABILITY_ROWS.map(({ code }) => code)).size).toBe(APPLICABILITY_ROWS.length);
  // Comparing the filtered rows with an empty list makes a failure print the offending rows.
  expect(APPLICABILITY_ROWS.filter(({ cells }) => cells.bilanco.status !== 'uygulanir')).toEqual([]);
  // "YOK" has no row, so this exercises the fallback for each kind of books.
  for (const bookType of BOOK_TYPE_CODES)
    expect(applicabilityTag('YOK', bookType)).toEqual({
      status: 'uygulanir',
      statusLabel: 'Uygulanır',
      reason: 'Bu kalem için defter türü kısıtı tanımlı değil.',
      alternative: null,
      alternativeTitle: null,
    });
});

// The last column is the path of the screen to use instead, or null where none is offered.
test.each([
  [
    'BORCLULUK',
    'isletme',
    'Bu mükellef işletme hesabı esasına göre defter tutar; bilanço ve gelir tablosu düzenlenmez. Özkaynak ve yabancı kaynak ayrımı tutulmadığı için bu analizler uygulanmaz. Yerine İşletme Hesabı Özeti kullanılır.',
    '/analiz/isletme-ozeti',
  ],
  [
    'GO_borcluluk',
    'basit_usul',
    'Bu mükellef basit usulde vergilendirilir; bilanço düzenlenmez. Özkaynak ve yabancı kaynak ayrımı tutulmadığı için borçluluk bölümü uygulanmaz. Yerine hesap özeti (İşletme Hesabı Özeti ekranı) kullanılır.',
    '/analiz/isletme-ozeti',
  ],
  [
    'UYUM_ORTULU_SERMAYE',
    'serbest_meslek',
    'Bu mükellef serbest meslek kazanç defteri tutar. Örtülü sermaye sınırı özkaynağın katı olarak hesaplanır; bu defter türünde özkaynak tutulmadığı için test uygulanmaz.',
    null,
  ],
] as const)('%s says why it does not apply to %s', (code, bookType, reason, alternative) => {
  expect(applicabilityOf(code, bookType)).toMatchObject({ status: 'uygulanmaz', reason, alternative });
});

test('an audit family keeps its reason where it applies; VAT under the simple method depends on the taxpayer', () => {
  const reasonOf = (code: string) => applicabilityOf(code, 'serbest_meslek')?.reason;
  // The anchored end proves that nothing is appended to the reason of a family that applies in
  // full.
  expect(reasonOf('DR_hatali_bildirim')).toMatch(/bağımsızdır\.$/);
  expect(reasonOf('DR_sektor_sapma')).toMatch(
    /çalışır\. Serbest meslekte e-SMM, POS–hasılat ve stopaj tutarlılığı ön plandadır\.$/,
  );
  // The family itself applies in full; only the simple method lowers it to "kismen".
  expect(applicabilityOf('DR_iade', 'basit_usul')).toMatchObject({
    status: 'kismen',
    alternativeTitle: 'İşletme Hesabı Özeti',
  });
});

// The rows follow the branches of the function in order: balance-sheet books, a family ruled out,
// all inputs tied to the balance sheet, some of them, none. The empty list must count as none, not
// as all.
test.each([
  ['kdv', ['mizan'], 'bilanco', 'uygulanir', 'Senaryo bilanço esasında', null],
  ['ortulu_sermaye', ['profil'], 'isletme', 'uygulanmaz', 'Örtülü sermaye özkaynağa', null],
  ['kdv', ['mizan', 'kv_beyanname'], 'isletme', 'uygulanmaz', 'Bu mükellef işletme', null],
  ['kdv', ['mizan', 'kdv_beyan'], 'isletme', 'kismen', 'Bu mükellef işletme', '/analiz/isletme-ozeti'],
  ['kdv', [], 'isletme', 'uygulanir', 'KDV beyan verisi', '/analiz/isletme-ozeti'],
  [
    'ortulu_kazanc',
    ['iliskili'],
    'isletme',
    'uygulanir',
    'Senaryo mizandan bağımsız',
    '/analiz/isletme-ozeti',
  ],
] as const)(
  'a scenario of %s that reads %o is for %s books: %s',
  (family, inputs, bookType, status, reason, alternative) => {
    const answer = auditScenarioApplicability(family, inputs, bookType);
    expect(answer).toMatchObject({ status, alternative });
    // Only the opening of the reason is compared, enough to tell which branch answered.
    expect(answer.reason.startsWith(reason)).toBe(true);
  },
);

test('the share counts what applies in part and says so', () => {
  const of = (...statuses: string[]) => applicabilityShare(statuses.map((status) => ({ status })));
  // Two in full and one in part make 3 of 4, hence %75.
  expect(of('uygulanir', 'uygulanir', 'kismen', 'uygulanmaz').text).toBe(
    'Toplam 4 kalem: 2 uygulanır, 1 kısmen uygulanır, 1 bu defter türünde uygulanmaz; uygulanabilir pay %75.',
  );
  // A status outside the three known ones still counts in the total, so 2 of 3 gives %67 with
  // nothing reported as not applicable.
  expect(of('uygulanir', 'uygulanir', 'eksik')).toMatchObject({ total: 3, notApplicable: 0 });
  expect(of('uygulanir', 'uygulanir', 'eksik').text).toMatch(/%67\.$/);
  expect(applicabilityShare([], 'senaryo')).toMatchObject({
    share: null,
    text: 'Bu bölümde değerlendirilecek senaryo yok.',
  });
});
