/*
 * Pins down the sentences menuOzeti builds from stored menu choices. Each stored object goes
 * through parseMenuOverrides first, so the tests cover parsing and counting together. The same
 * three places serve both tests, one for the counts and one for the upgrade notice.
 */
import { expect, test } from 'vitest';
import { parseMenuOverrides } from '#shared/yonetim/interface/menu.ts';
import { menuOzeti } from './menu-summary.ts';

const places = [
  { id: 'analiz', title: 'Analiz', sections: [{ id: 'oranlar' }, { id: 'grup' }] },
  { id: 'risk-uyum', title: 'Vergi ve Uyum', sections: [{ id: 'kontroller' }] },
  { id: 'tesvik', title: 'Teşvik ve Destek', sections: [] },
];

// The first case stores a choice for tesvik alone and expects 3 open, so the other two headings
// count as open without one. The second stores three closed sections but expects 2, because
// risk-uyum is itself closed and its kontroller section is not counted.
test.each([
  ['everything open', { groups: { tesvik: true } }, 'Menüdeki 3 başlığın hepsi açık.'],
  [
    'sections of open headings only',
    {
      groups: { 'risk-uyum': false, tesvik: true },
      sections: { 'analiz/oranlar': false, 'analiz/grup': false, 'risk-uyum/kontroller': false },
    },
    'Menüde 2 başlık açık, 1 başlık kapalı; açık başlıklarda 2 sekme de kapalı.',
  ],
])('the summary counts %s', (_, stored, neOluyor) => {
  expect(menuOzeti(places, parseMenuOverrides(stored), true, false).neOluyor).toBe(neOluyor);
});

test('an upgraded installation learns which heading an update has closed, until someone chooses', () => {
  // Joining the sentences lets the checks ignore where in the list the notice stands.
  const attention = (stored: unknown, upgraded: boolean) =>
    menuOzeti(places, parseMenuOverrides(stored), true, upgraded).dikkat.join(' ');
  expect(attention({}, true)).toContain('Teşvik ve Destek önceden açıktı');
  expect(attention({}, false)).not.toContain('önceden açıktı');
  expect(attention({ groups: { tesvik: false } }, true)).not.toContain('önceden açıktı');
});
