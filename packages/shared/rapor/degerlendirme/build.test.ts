/*
 * Pins the exact wording of the verdict and the level behind it, then how the list of items is cut
 * and how a long text is shortened. Each case overrides a few fields of an otherwise empty input,
 * so what it passes is what decides the outcome.
 */
import { expect, test } from 'vitest';
import { figure, missing } from '../../money/figure.ts';
import { buildExecutiveSummary, type ExecutiveSummaryInput } from './build.ts';
import { kisalt, maddeOlustur } from './items.ts';
import { ASSESSMENT_LIMITS } from './summary.ts';

const summaryOf = (input: Partial<ExecutiveSummaryInput>) =>
  buildExecutiveSummary({ kod: 'k', konu: 'Oran analizi', bulgular: [], dayanak: [], kapsam: '', ...input });
const mixed = [maddeOlustur('orta', 'a'), maddeOlustur('kritik', 'b'), maddeOlustur('orta', 'c')];

// The cases fix the precedence: a stated reason for missing data beats a given level and drops the
// addition to the verdict, and a score of 0 is still a score. In the last case the item counts as
// critical, but its own weight lowers the level to 'orta'.
test.each<[Partial<ExecutiveSummaryInput>, string, string]>([
  [{ yargiEk: 'Ek.' }, 'iyi', 'Oran analizi: Öne çıkan bir dikkat maddesi yok. Ek.'],
  [{ bulgular: mixed }, 'kritik', 'Oran analizi: kritik düzey. 3 dikkat maddesi var (1 kritik, 2 orta).'],
  [
    { puan: figure(0), duzey: 'orta' },
    'orta',
    'Oran analizi puanı 0 / 100: düzey izlenmeli. Öne çıkan bir dikkat maddesi yok.',
  ],
  [
    { puan: missing('Yok.') },
    'eksik',
    'Oran analizi için genel değerlendirme yapılamadı: puan hesaplanamadı.',
  ],
  [
    { eksikNeden: 'Mizan yok.', duzey: 'iyi', bulgular: mixed, yargiEk: 'Ek.' },
    'eksik',
    'Oran analizi için genel değerlendirme yapılamadı: Mizan yok.',
  ],
  [
    { puan: figure(9), bulgular: [maddeOlustur('yuksek', 'Kasa 5,00 ₺ eksi.')] },
    'yuksek',
    'Oran analizi puanı 9 / 100: yüksek öncelikli. Düzeyi belirleyen: Kasa 5,00 ₺ eksi. 1 dikkat maddesi var (1 yüksek).',
  ],
  [
    { bulgular: [maddeOlustur('kritik', 'a', { agirlik: 'orta' })] },
    'orta',
    'Oran analizi: 1 dikkat maddesi var (1 kritik).',
  ],
])('the level and the verdict of %j', (input, duzey, yargi) => {
  expect(summaryOf(input)).toMatchObject({ duzey, yargi });
});

test('a gap in the data survives the cut, in its place, and the verdict counts all items', () => {
  const { attentionMax } = ASSESSMENT_LIMITS.value;
  const grave = Array.from({ length: attentionMax }, (_, index) => maddeOlustur('yuksek', `${index}`));
  const gap = maddeOlustur('orta', 'z', { zorunlu: true });
  const summary = summaryOf({ bulgular: [gap, ...grave] });
  // The gap comes first in the input but sorts behind the graver items. It takes the place of the
  // last of them, so the list keeps its length.
  expect(summary.dikkat).toEqual([...grave.slice(0, -1), gap]);
  expect(summary.toplamDikkat).toBe(attentionMax + 1);
  expect(summary.yargi).toContain(`dikkat maddesi var (${attentionMax} yüksek, 1 orta).`);
});

test('a shortened text never ends in half an amount', () => {
  // Fourteen characters would end at "Fark 1.234.567", which reads as a different amount, so the
  // whole amount goes.
  expect(kisalt('Fark 1.234.567,89 ₺ tutarındadır.', 14)).toBe('Fark…');
});
