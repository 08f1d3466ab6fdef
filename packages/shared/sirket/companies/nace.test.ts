/*
 * Tests the NACE helpers together: formatting of typed and stored codes, confidence in a reading,
 * mapping from US-97, and the suggestion and source view built on them. The last two tests share
 * one confirmed card and change single fields of it.
 */
import { expect, test } from 'vitest';
import { defined } from '../../money/defined.ts';
import { formatNaceDigits, formatNaceNumber } from './nace.ts';
import { naceSourceView } from './nace-source.ts';
import { buildNaceSuggestion, readingConfidence } from './nace-suggestion.ts';
import { mapUs97ToNace } from './us97-mapping.ts';

// Two to six digits are accepted and split into pairs from the left, so an odd count leaves a
// single digit at the end: "62011" becomes "62.01.1".
test.each([
  ['620101', '62.01.01'],
  ['62.01', '62.01'],
  ['62011', '62.01.1'],
  ['6', null],
  ['62.01 Yazılım', null],
])('%s is the code %s', (typed, code) => {
  expect(formatNaceDigits(typed)).toBe(code);
});

// Three or five bare digits first get their lost zero back: "11107" becomes "011107", then
// "01.11.07". A dot shows that the column holds text, so "62.01.1" stays as it is.
test.each([
  ['11107', '01.11.07'],
  ['111', '01.11'],
  ['620101', '62.01.01'],
  ['62.01.1', '62.01.1'],
])('a program’s column that holds %s means %s', (stored, code) => {
  expect(formatNaceNumber(stored)).toBe(code);
});

test('a tax plate with the company number and six digits is trusted most; scanned text least', () => {
  const reading = { activityCode: '62.01.01', checkDigitValid: true, edition: null };
  const plate = { ocrUsed: false, vknMatches: true, source: 'vergi_levhasi' } as const;
  expect(readingConfidence(reading, plate)).toBe('yuksek');
  expect(readingConfidence(reading, { ...plate, source: 'beyanname' })).toBe('orta');
  expect(readingConfidence(reading, { ...plate, ocrUsed: true })).toBe('dusuk');
  // Five digits lower the confidence even on a matching tax plate, since the count alone can't
  // tell a US-97 code from a shortened NACE code.
  expect(readingConfidence({ ...reading, activityCode: '62011' }, plate)).toBe('dusuk');
});

test('a US-97 code is mapped only by a verified table', () => {
  const rows = { '62.01': ['62.01'], '72.20': ['62.01', '62.02'] };
  const table = defined({ durum: 'dogrulandi', satirlar: rows, kaynak: 'TÜİK' } as const, '', '');
  const statusOf = (code: string) => mapUs97ToNace(code, table).status;
  // "6201" must find the row "62.01" without its dot, and "constructor" must not match a property
  // that every plain object inherits.
  expect(['6201', '72.20', '99.99', 'constructor'].map(statusOf)).toEqual([
    'eslesti',
    'birden_cok',
    'eslesme_yok',
    'eslesme_yok',
  ]);
  // The same code matched above, so without a table passed in there must be no match.
  expect(mapUs97ToNace('62.01').status).toBe('eslesme_yok');
});

const CONFIRMED = {
  naceCode: '62.01',
  naceSource: 'vergi_levhasi',
  naceSourceDetail: 'levha.pdf',
  naceClassification: 'nace_rev2',
  naceConfirmedAt: '2026-01-15T09:00:00.000Z',
} as const;

test('a suggestion tells what is doubtful about it', () => {
  const found = {
    code: '04.01',
    name: null,
    evidence: null,
    source: 'beyanname',
    detail: '2025/12 KDV1',
    classification: null,
    confidence: 'orta',
    warnings: [],
    fileId: null,
  } as const;
  // Division 04 is a gap in the Rev. 2 list, hence no name and one warning. A declaration ranks
  // below the tax plate that confirmed the card's code, hence the conflict.
  expect(buildNaceSuggestion({ ...found, company: CONFIRMED })).toMatchObject({
    divisionName: null,
    warnings: [expect.stringContaining('bölüm listesinde bulunamadı')],
    priorityConflict: expect.stringContaining('vergi levhası ile onaylı 62.01'),
  });
});

test('the source of a code is told in one line; what nobody confirmed is warned of', () => {
  expect(naceSourceView(CONFIRMED, 'Ayşe Yılmaz')).toMatchObject({
    approved: true,
    text: 'NACE kaynağı: vergi levhası · 15.01.2026 · A. Yılmaz · NACE Rev.2.',
    warnings: [],
  });
  // Both checks speak here, the one on trust before the one on the edition.
  expect(
    naceSourceView({ ...CONFIRMED, naceClassification: null, naceConfirmedAt: null }, null),
  ).toMatchObject({
    approved: false,
    text: 'NACE kaynağı: vergi levhası · onaylanmamış.',
    warnings: [expect.stringContaining('kullanıcı onayı yok'), expect.stringContaining('sınıflama sürümü')],
  });
  // Without a source only the typed-code warning remains.
  expect(naceSourceView({ ...CONFIRMED, naceSource: null }, null).warnings).toHaveLength(1);
});
