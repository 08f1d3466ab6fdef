/*
 * Runs the OCR engine on pages drawn for the purpose and checks text, progress reports and
 * failures. The pages are pictures of known words, so what is read can be compared with what was
 * drawn.
 */
import { expect, test, vi } from 'vitest';
import { ruledForm, scannedPage } from '#workers/parse/testing/scanned-page.ts';
import { runOcr } from './run-ocr.ts';

const page = (...lines: string[]) => ({ data: scannedPage(lines).jpeg });
const languages = ['tur', 'eng'];

test('the text of scanned pages, Turkish letters and amounts included', async () => {
  const onProgress = vi.fn();
  const pages = [page('İŞLETME BİLANÇOSU', '320 Satıcılar 46.234,56'), page('Öz Kaynaklar 1.000,00')];
  const { text, confidence, pages: count } = await runOcr(pages, { languages, onProgress });
  // Empty lines are dropped, but the form feed between two pages is not empty and stays as an
  // entry of its own.
  expect(text.split('\n').filter(Boolean)).toEqual([
    'İŞLETME BİLANÇOSU',
    '320 Satıcılar 46.234,56',
    '\f',
    'Öz Kaynaklar 1.000,00',
  ]);
  expect(confidence).toBeGreaterThan(80);
  expect(count).toBe(2);
  expect(onProgress.mock.calls[0]).toEqual(['OCR motoru hazırlanıyor', 0]);
  expect(onProgress.mock.calls.at(-1)).toEqual(['OCR: sayfa 2 / 2 okunuyor', 1]);
});

test('a form with ruled lines is read like any other page', async () => {
  const rows = [
    ['VERGİ KİMLİK NO', '1234567890'],
    ['TİCARET ÜNVANI', 'ÖRNEK GIDA SANAYİ'],
    ['VERGİ DAİRESİ', 'KADIKÖY'],
    ['ANA FAALİYET KODU', '471101'],
  ];
  const { text } = await runOcr([{ data: ruledForm('VERGİ LEVHASI', rows) }], { languages });
  // Only the presence of the words is checked, not their order or line breaks.
  for (const words of ['VERGİ LEVHASI', ...rows.flat()]) expect(text).toContain(words);
});

test('nothing to read, a picture that is none, a language without data, a cancelled reading', async () => {
  // No pages is a valid request with an empty result, and confidence is null, not 0. A picture
  // that can't be decoded rejects instead.
  expect(await runOcr([], { languages })).toEqual({ text: '', words: [], confidence: null, pages: 0 });
  await expect(runOcr([{ data: Buffer.from('boş') }], { languages: ['eng'] })).rejects.toThrow(
    'Sayfa görüntüleri okunamadı.',
  );
  // One language without data is enough to fail, though tur has its own.
  await expect(runOcr([page('a')], { languages: ['tur', 'xyz'] })).rejects.toThrow(
    'OCR dil verisi (xyz) bulunamadı',
  );
  const stop = new AbortController();
  // The first progress report aborts the run, so the cancellation arrives after the reading has
  // begun.
  const running = runOcr([page('a')], { languages, signal: stop.signal, onProgress: () => stop.abort() });
  await expect(running).rejects.toMatchObject({ name: 'TaskCancelledError' });
});
