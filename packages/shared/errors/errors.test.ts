/*
 * Pins down how failures become text for the user: the round trip of a ZvError through its plain
 * shape, the choice of a known sentence, the split between shown and logged text, and the filter
 * on field issues. The cases mostly sit at the edges where one rule takes precedence over another.
 */
import { expect, test, vi } from 'vitest';
import { fieldIssuesOf } from './field-issues.ts';
import { bilinenHataIletisi, ILETI_IPTAL, KOD_ILETISI, ZAMAN_ASIMI_ILETISI } from './system-errors.ts';
import { kullaniciIletisi } from './user-message.ts';
import { ZvError } from './zv-error.ts';

/**
 * Imitates a failure of a library: a plain Error that carries additional fields.
 */
const failing = (fields: object) => Object.assign(new Error('technical'), fields);

test('an error crosses to the window and back unchanged', () => {
  const plain = new ZvError('BULUNAMADI');
  expect(plain.toShape()).toEqual({ code: 'BULUNAMADI', message: 'İstenen kayıt bulunamadı.' });
  // toEqual ignores keys that are undefined, so only this line proves that the key is absent.
  expect(plain.toShape()).not.toHaveProperty('details');
  // An empty message must survive: the constructor puts in the default only for null or undefined.
  const detailed = new ZvError('DOGRULAMA', '', { cancelled: true });
  expect(ZvError.fromShape(detailed.toShape())).toMatchObject({
    code: 'DOGRULAMA',
    message: '',
    details: { cancelled: true },
  });
});

// In turn: an extended input/output code falls back to its base, another extended SQLite code
// doesn't, a known code beats the name, a numeric code leaves the choice to the name, a timeout is
// known by name alone, and a bare string carries no code.
test.each([
  [failing({ code: 'SQLITE_IOERR_SHORT_READ' }), KOD_ILETISI.get('SQLITE_IOERR')],
  [failing({ code: 'SQLITE_BUSY_RECOVERY' }), undefined],
  [failing({ code: 'ENOSPC', name: 'AbortError' }), KOD_ILETISI.get('ENOSPC')],
  [failing({ code: 20, name: 'AbortError' }), ILETI_IPTAL],
  [failing({ name: 'TimeoutError' }), ZAMAN_ASIMI_ILETISI],
  ['ENOENT', undefined],
])('the known sentence of %s', (failure, sentence) => {
  expect(bilinenHataIletisi(failure)).toBe(sentence);
});

test('the user reads finished sentences; technical text goes to the log', () => {
  const gunluk = vi.fn();
  const options = { gunluk, baglam: 'Yedek' };
  expect(kullaniciIletisi(new ZvError('IC_HATA', 'Kendi metni.'), 'Olmadı.', options)).toBe('Kendi metni.');
  expect(kullaniciIletisi(failing({ kullaniciyaGosterilir: true }), 'Olmadı.', options)).toBe('technical');
  expect(gunluk).not.toHaveBeenCalled();

  expect(kullaniciIletisi(failing({ code: 'X' }), 'Olmadı.', options)).toBe('Olmadı.');
  expect(gunluk).toHaveBeenCalledExactlyOnceWith('Yedek: Error [X]: technical');
  // Two failures at once: JSON.stringify throws on a bigint, so the detail falls back to String,
  // and then the log itself throws. The user's sentence must come through both.
  gunluk.mockImplementation(() => expect.fail());
  expect(kullaniciIletisi({ tutar: 1n }, 'Olmadı.', options)).toBe('Olmadı.');
});

test('only well-formed field issues of a validation error reach the form', () => {
  const issue = { path: 'satirlar.0.tutar', message: 'Tutar negatif olamaz.' };
  const issues = [issue, { path: 3, message: 'x' }, null];
  expect(fieldIssuesOf(new ZvError('DOGRULAMA', null, { issues }))).toEqual([issue]);
  expect(fieldIssuesOf(new ZvError('DOGRULAMA'))).toEqual([]);
  // The same details under another code yield nothing, because only DOGRULAMA speaks of form
  // fields.
  expect(fieldIssuesOf(new ZvError('IC_HATA', null, { issues }))).toEqual([]);
});
