/*
 * Pins the order in which blocks on the reset are reported, when a backup needs consent to a cloud
 * folder, and how byte counts are rounded and written in Turkish format.
 */
import { expect, test } from 'vitest';
import { bulutOnayiGerekli } from '#shared/yonetim/factory-reset/confirmation.ts';
import { boyutMetni, SIFIRLA_BASLANGIC_FORMU, sifirlaEngeli } from './form-state.ts';

test('the reset waits for the password, the exact word and the consent to a cloud folder', () => {
  // Consent is required and still missing in the first four checks, so the early ones also prove
  // that availability and password are reported before it.
  const available = { kullanilabilir: true, neden: null, bulutOnayiGerekli: true };
  const form = { ...SIFIRLA_BASLANGIC_FORMU, parola: 'x', onay: 'SIFIRLA' };
  expect(sifirlaEngeli(form, { ...available, kullanilabilir: false })).toContain('kullanılamıyor');
  expect(sifirlaEngeli({ ...form, parola: '' }, available)).toContain('parolanızı');
  expect(sifirlaEngeli({ ...form, onay: 'sıfırla' }, available)).toContain('büyük harflerle');
  expect(sifirlaEngeli(form, available)).toContain('bulut');
  expect(sifirlaEngeli({ ...form, bulutOnay: true }, available)).toBeNull();
});

test.each([
  ['the default folder', {}, true],
  ['another folder', { yedekKlasoru: 'D:\\Yedek' }, false],
  ['another cloud folder', { yedekKlasoru: 'D:\\Dropbox', yedekKlasoruBulutta: true }, true],
  ['no backup', { yedekAl: false }, false],
])('consent to a cloud for %s', (_case, choice, expected) => {
  // Only the default folder is marked as cloud here, so a chosen folder has to be judged by its
  // own flag.
  const preview = { varsayilanYedekBulutta: true, veriKlasoruBulutta: false };
  expect(bulutOnayiGerekli({ ...SIFIRLA_BASLANGIC_FORMU, ...choice }, preview)).toBe(expected);
});

test.each([
  [0, '1 KB'],
  [1536, '2 KB'],
  [1_048_575, '1.024 KB'],
  [1_572_864, '1,5 MB'],
  [1_342_177_280, '1,25 GB'],
])('%i bytes', (bytes, text) => {
  expect(boyutMetni(bytes)).toBe(text);
});
