/*
 * Checks how a report title is matched to a screen name, and what both title functions return with
 * and without a match. The first case proves that case, extra spaces and the ending are ignored.
 */
import { expect, test } from 'vitest';
import { reportCatalogTitle, reportSourceScreen } from './titles.ts';

const SCREENS = ['Sektör Kıyası', 'İşletme Defteri'];

// The second case has a matching screen but a table code, so its source names the module instead
// of the screen.
test.each([
  ['sektör  KIYASI Raporu ', 'analiz.kiyas', 'Sektör Kıyası raporu', 'Sektör Kıyası'],
  ['işletme defteri', 'tablo', 'İşletme Defteri raporu', 'Analiz › İşletme defteri (tablo)'],
  ['ilk rapor', 'analiz.ilk', 'İlk rapor', 'Analiz › İlk rapor'],
])('"%s" is named after its screen where it has one', (title, reportCode, listed, source) => {
  expect(reportCatalogTitle(title, SCREENS)).toBe(listed);
  expect(reportSourceScreen({ title, reportCode, moduleId: 'analiz' }, SCREENS)).toBe(source);
});
