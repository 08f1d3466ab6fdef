/*
 * Turns an analysis of the sample company into the views of three screens: ratios, health and
 * general overview. Each view function words the figures through the small text helpers, which put
 * a waiting text where a number is missing, and hands its content to filledView, which adds the
 * screen, company, period and source. The functions read nothing but their argument, so tests can
 * pass a hand-made SampleAnalysis. Company and period names are exported because the analysis
 * itself is run under the same names.
 */
import type { OrnekGorunum } from '#shared/contracts/sirket/ornek.ts';
import type { RatioDefinition } from '#shared/oran/definitions/definition.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import type { HealthComponent, HealthScore } from '#shared/oran/health/health-score.ts';
import { ORNEK_EKRAN_ETIKETLERI, type OrnekEkran } from '#shared/sirket/ornek/screens.ts';
import { formatInteger } from '#shared/text/display.ts';
import { formatRatioValue } from '#shared/text/ratio-value.ts';

export const SIRKET = 'Zodoz Örnek Sanayi ve Ticaret A.Ş.';
export const DONEM = '2025 Yıllık';
/**
 * Shown as the source under every filled view, so that the figures are not taken for those of a
 * real company.
 */
const FIKSTUR_KAYNAGI = `Kaynak: ${SIRKET} adlı kurgusal şirketin programla gelen sabit mizanı (${DONEM}).`;
const BILGI_BEKLENIYOR = 'Bilgi bekleniyor';
/**
 * Limits the sentences under `dikkat` only; the weak count and the table still cover every ratio.
 */
const LISTED_WEAK_RATIOS = 4;

/**
 * Picks just the fields that are read here, which lets a full ratio result pass as well as a short
 * one written in a test.
 */
type SampleRatio = Pick<RatioResult, 'code' | 'value' | 'notApplicable' | 'band'> & {
  def: Pick<RatioDefinition, 'name' | 'unit'>;
};

/** What the sample views read of an analysis. */
export interface SampleAnalysis {
  ratios: readonly SampleRatio[];
  health: Pick<HealthScore, 'total' | 'coverageNote'> & {
    components: readonly Pick<HealthComponent, 'label' | 'score' | 'effectiveWeight'>[];
  };
  confidence: { score: number };
}

/**
 * notApplicable is checked first and wins even when a value is present. The value is a decimal
 * object, so a zero still prints as a figure and only null gives the waiting text. For example
 * 1.25 with the unit "kat" reads "1,25 kat".
 */
export function oranMetni({ value, notApplicable, def }: SampleRatio): string {
  if (notApplicable) return 'Uygulanmaz';
  return value ? formatRatioValue(def.unit, value) : BILGI_BEKLENIYOR;
}

const bandMetni = ({ band }: SampleRatio) => band?.label ?? 'Bant yok';

/**
 * Compares with null, so a score of 0 reads "0 / 100" and is not taken for a missing one. Scores
 * are shown as whole numbers: 61.4 reads "61 / 100".
 */
const puanMetni = (score: number | null) =>
  score === null ? BILGI_BEKLENIYOR : `${formatInteger(score)} / 100`;

type Content = Pick<OrnekGorunum, 'degerlendirme' | 'gostergeler' | 'tablo'>;

/**
 * The content type has just three fields, so the spread cannot replace the status, company or
 * period set here.
 */
const filledView = (ekran: OrnekEkran, content: Content): OrnekGorunum => ({
  ekran,
  baslik: ORNEK_EKRAN_ETIKETLERI[ekran],
  durum: 'var',
  sirket: SIRKET,
  donem: DONEM,
  ...content,
  kaynak: FIKSTUR_KAYNAGI,
});

const indicator = (ad: string, deger: string, not: string | null = null) => ({ ad, deger, not });

export function oranlarGorunumu({ ratios }: SampleAnalysis): OrnekGorunum {
  // Ratios without a band match no group, so the good and the weak count together may be lower
  // than the total.
  const inBand = (...bands: string[]) => ratios.filter(({ band }) => band && bands.includes(band.band));
  const total = formatInteger(ratios.length);
  // A ratio that does not apply is left out here but stays in the total. With 10 ratios, one
  // without a value and one not applicable, the view reads "8 / 10".
  const computed = formatInteger(
    ratios.filter(({ value, notApplicable }) => value !== null && !notApplicable).length,
  );
  const good = formatInteger(inBand('IYI').length);
  // Keeps the order of `ratios`, not one of severity, so the sentences below name the first four
  // weak ones, which need not be the worst.
  const weak = inBand('ZAYIF', 'KRITIK');
  const weakCount = formatInteger(weak.length);
  return filledView('oranlar', {
    degerlendirme: {
      yargi: `Örnek şirkette ${total} oranın ${computed} tanesi hesaplandı; ${good} oran iyi bantta, ${weakCount} oran zayıf veya kritik bantta.`,
      dikkat: weak
        .slice(0, LISTED_WEAK_RATIOS)
        .map((ratio) => `${ratio.def.name}: ${oranMetni(ratio)} (${bandMetni(ratio)}).`),
      yol: [
        'Gerçek ekranda oran adına tıklayınca formülü, pay ve paydayı ve altı adımlı yorumu görürsünüz.',
        'Kendi verinizle görmek için Veri > Belge yükle ile mizan yükleyip (ya da Veri > Kaynaklar’dan aktarıp) analizi çalıştırın.',
      ],
    },
    gostergeler: [
      indicator('Hesaplanan oran', `${computed} / ${total}`),
      indicator('İyi bantta', good),
      indicator('Zayıf veya kritik', weakCount),
    ],
    tablo: {
      baslik: 'Oranlar (örnek)',
      kolonlar: ['Oran', 'Değer', 'Bant'],
      satirlar: ratios.map((ratio) => [ratio.def.name, oranMetni(ratio), bandMetni(ratio)]),
    },
  });
}

/**
 * Words the total score, the confidence score and the components. An empty coverage note is passed
 * on as null, so the indicator then has no note.
 */
export function saglikGorunumu({ health, confidence }: SampleAnalysis): OrnekGorunum {
  const score = puanMetni(health.total);
  // Components without a score cannot be ranked and are dropped here, yet the table below still
  // lists them with the waiting text.
  const scored = health.components.flatMap(({ label, score: points }) =>
    points === null ? [] : [{ label, points }],
  );
  // The sort keeps the order of equal scores.
  const [lowest] = scored.toSorted((a, b) => a.points - b.points);
  // Without any scored component `lowest` is undefined, and the list of warnings stays empty.
  return filledView('saglik', {
    degerlendirme: {
      yargi: `Örnek şirketin sağlık skoru ${score}; veri güven skoru ${confidence.score} / 100.`,
      dikkat: lowest ? [`En düşük bileşen: ${lowest.label} (${puanMetni(lowest.points)}).`] : [],
      yol: [
        'Gerçek ekranda "en etkili hamleler" listesi skoru artıracak adımları sıralar.',
        'Kendi skorunuz için mizan yükleyip analizi çalıştırın.',
      ],
    },
    gostergeler: [
      indicator('Finansal sağlık skoru', score, health.coverageNote || null),
      indicator('Veri güven skoru', `${confidence.score} / 100`),
    ],
    tablo: {
      baslik: 'Skor bileşenleri (örnek)',
      kolonlar: ['Bileşen', 'Puan', 'Ağırlık (%)'],
      satirlar: health.components.map(({ label, score: points, effectiveWeight }) => [
        label,
        puanMetni(points),
        String(effectiveWeight),
      ]),
    },
  });
}

/**
 * Mixes figures from the analysis with three fixed indicators for cash, limits and payments, which
 * wait for records whatever the analysis holds.
 */
export function genelBakisGorunumu({ ratios, health, confidence }: SampleAnalysis): OrnekGorunum {
  const score = puanMetni(health.total);
  // May find nothing; the indicator then shows the waiting text. A ratio without a band gets no
  // note here, whereas the ratio table would say "Bant yok".
  const currentRatio = ratios.find(({ code }) => code === 'CARI_ORAN');
  return filledView('genel-bakis', {
    degerlendirme: {
      yargi: `Genel Bakış'ın analiz kartları örnek şirketten doludur (sağlık skoru ${score}); nakit, limit ve ödeme kartları örnek şirkette kayıt olmadığından "Bilgi bekleniyor" kalır.`,
      dikkat: [
        'Kayıt girilmeyen kartlarda sayı uydurulmaz; kart ilk adım bağlantısıyla hangi kaydın girileceğini söyler.',
      ],
      yol: [
        'Banka bölümünden ilk bankayı, limiti ve ürünü ekleyerek nakit ve limit kartlarını doldurun.',
        'Veri > Belge yükle ile mizan yükleyip (ya da Veri > Kaynaklar’dan aktarıp) analizi çalıştırarak analiz kartlarını doldurun.',
      ],
    },
    gostergeler: [
      indicator('Sağlık skoru', score, 'Son analizden'),
      indicator('Veri güven skoru', `${confidence.score} / 100`, 'Son analizden'),
      indicator(
        'Cari oran',
        currentRatio ? oranMetni(currentRatio) : BILGI_BEKLENIYOR,
        currentRatio?.band ? bandMetni(currentRatio) : null,
      ),
      indicator('Nakit ve banka', BILGI_BEKLENIYOR, 'Örnek şirkette banka bakiyesi kaydı yok'),
      indicator('Limit kullanımı', BILGI_BEKLENIYOR, 'Örnek şirkette banka limiti kaydı yok'),
      indicator('Ödemeler', BILGI_BEKLENIYOR, 'Örnek şirkette ödeme kaydı yok'),
    ],
    tablo: null,
  });
}
