// Findings of the views that are computed on request. None: the view could not judge, and earlier findings stay.
import type { CashRecord } from '#shared/contracts/belge/yevmiye-denetim.ts';
import type { EnflasyonView, KapanisView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import type { CrossCheckOverview } from '#shared/contracts/kaynak/capraz.ts';
import type { BenfordView } from '#shared/contracts/uyum/tax-risk.ts';
import type { InflationCheckStatus } from '#shared/kapanis/inflation-effect.ts';
import { toTurkishLower } from '#shared/text/folding.ts';
import {
  type FindingItem,
  INTERIM_SENTENCE,
  type Judgement,
  ONEM_KARSILASTIRMA,
  onemOf,
  rated,
  type SeverityMap,
  satirlar,
} from './item.ts';

/**
 * A level missing here doesn't drop a cash finding: kasaBulgulari gives it 'bilgi'. The three maps
 * below work otherwise, as rated returns nothing for a level they don't hold.
 */
const ONEM_YEVMIYE_CIDDIYETI: SeverityMap = { kritik: 'kritik', yuksek: 'yuksek', dikkat: 'orta' };
/**
 * Of all closing statuses just this one makes a finding. An item that is 'belirlenemedi' ends up
 * among the unjudged keys instead.
 */
const ONEM_KAPANIS: SeverityMap = { yapilmamis: 'orta' };
const ONEM_ENFLASYON: SeverityMap = { yapilmamis: 'orta', uyari: 'dusuk' };
/**
 * benfordBulgusu looks up the grade only when the chi-square test is significant; otherwise it
 * passes null, and even UYUMSUZ gives an empty list. That differs from its null result, which
 * means that nothing could be computed.
 */
const ONEM_BENFORD: SeverityMap = { UYUMSUZ: 'orta', SINIRDA: 'dusuk' };

/**
 * High movement on the cash account is left out by its code. The import goes into sourceRef but
 * not into the key, so the same kind of finding keeps its key when another import is read.
 */
export const kasaBulgulari = ({ bulgular }: Pick<CashRecord, 'bulgular'>, importId: string): FindingItem[] =>
  bulgular
    .filter(({ kod }) => kod !== 'KASA_YUKSEK_HAREKET')
    .map(({ kod, ciddiyet, baslik, aciklama, dayanak }) => ({
      anahtar: `kasa:${kod}`,
      severity: onemOf(ONEM_YEVMIYE_CIDDIYETI, ciddiyet) ?? 'bilgi',
      title: baslik,
      description: aciklama,
      action:
        'Kasa hesabının günlük bakiyesini ve fişleri Analiz > Defter > Yevmiye ve Kasa Analizi ekranında inceleyin.',
      basis: dayanak,
      sourceRef: `journal_imports:${importId}`,
    }));

/** Without its cost of sales a quarter has no profit to be taxed; the other entries may wait for the year's end. */
export const isLeftToYearEnd = ({ code, message }: KapanisView['items'][number]): boolean =>
  code !== 'STOK_SMM' && message.includes(INTERIM_SENTENCE);

/**
 * Picks the checks whose status couldn't be determined and turns their codes into finding keys.
 * The caller passes its own key function, so closing and inflation checks share this code.
 */
const unknownAmong = (
  checked: readonly { code: string; status: InflationCheckStatus }[],
  keyOf: (code: string) => string,
) => checked.flatMap(({ code, status }) => (status === 'belirlenemedi' ? keyOf(code) : []));

/**
 * Used for the items and for the unjudged list alike; if the two were built differently, an
 * unjudged check would no longer match its finding.
 */
const closingKey = (code: string) => `kapanis:${code}`;

/**
 * Items that may wait for the year's end are removed before rating, but the unjudged list is taken
 * from all items. The evidence is shown on each finding; the effect follows when there is one,
 * under a general label if it has none of its own.
 */
export const kapanisBulgulari = ({ items }: Pick<KapanisView, 'items'>): Judgement => ({
  items: items
    .filter((item) => !isLeftToYearEnd(item))
    .flatMap(
      ({ code, title, status, statusLabel, message, recommendation, basis, evidence, impact, impactLabel }) =>
        rated(ONEM_KAPANIS, status, {
          anahtar: closingKey(code),
          title: `${title}: ${toTurkishLower(statusLabel)}`,
          description: message,
          action: recommendation,
          basis,
          figures: [
            { label: 'Kontrolün dayandığı tutar', figure: evidence },
            ...(impact ? [{ label: impactLabel ?? 'Tahmini etki', figure: impact }] : []),
          ],
          sourceRef: `closing_checklist:${code}`,
        }),
    ),
  unjudged: unknownAmong(items, closingKey),
});

/**
 * Shared by items and unjudged keys, like closingKey.
 */
const inflationKey = (code: string) => `enflasyon:${code}`;

/**
 * 'yapilmamis' gives 'orta', 'uyari' gives 'dusuk', and 'belirlenemedi' gives no item but an
 * unjudged key. Other statuses leave no trace in the result.
 */
export const enflasyonBulgulari = ({ checks }: Pick<EnflasyonView, 'checks'>): Judgement => ({
  items: checks.flatMap(({ code, title, status, statusLabel, message, basis, figure }) =>
    rated(ONEM_ENFLASYON, status, {
      anahtar: inflationKey(code),
      title: `${title}: ${toTurkishLower(statusLabel)}`,
      description: message,
      action:
        'Enflasyon muhasebesi etki ekranındaki kontrol açıklamasını okuyun ve gerekli düzeltmeyi YMM ile planlayın.',
      basis,
      figures: [{ label: title, figure }],
      sourceRef: `enflasyon_etki:${code}`,
    }),
  ),
  unjudged: unknownAmong(checks, inflationKey),
});

/** The grade's limits suit thousands of amounts: of few ones chance alone strays as far, which the test tells. */
export const benfordBulgusu = ({
  run,
  conformity,
  chiSignificant,
  conformityLabel,
  message,
  basisNote,
  figure,
}: BenfordView): FindingItem[] | null =>
  conformity === 'HESAPLANAMADI'
    ? null
    : rated(ONEM_BENFORD, chiSignificant ? conformity : null, {
        anahtar: 'benford',
        title: `Benford ilk hane analizi: ${toTurkishLower(conformityLabel)}`,
        description: satirlar(message, basisNote),
        action:
          'Sapmanın en çok görüldüğü hanelerin örnek hesaplarını Denetim riski ekranının Benford sekmesinde inceleyin; sapma tek başına hata kanıtı değildir.',
        basis:
          'İlk hane (Benford) dağılımı; ortalama mutlak sapma ve ki-kare sınırları motor tanımlarındadır.',
        figures: [{ label: 'Benford sapma göstergesi', figure }],
        sourceRef: `analysis_runs:${run.id}#benford`,
      });

/**
 * There are three results: null when the sides couldn't be compared and no difference is known,
 * the key with no items when nothing is to be reported, and the key with one item when the status
 * is 'farkli'.
 */
export function caprazBulgusu(
  { key, label, status, note, accounting, recorded, diff }: CrossCheckOverview['comparisons'][number],
  sourceLabel: string,
): { anahtar: string; items: FindingItem[] } | null {
  // A difference that may have another cause ends what was found before; one that isn't known says nothing.
  if (status === 'karsilastirilamadi' && diff.value === null) return null;
  const anahtar = `capraz:${key}`;
  // Any status but 'farkli' becomes a null level, which the map doesn't rate, so items is then
  // empty.
  const items = rated(ONEM_KARSILASTIRMA, status === 'farkli' ? 'fark' : null, {
    anahtar,
    title: `${label}: muhasebe programı ile program kayıtları farklı`,
    description: satirlar(note, `Muhasebe tutarı kaynağı: ${sourceLabel}.`),
    action:
      'Farkın hangi kayıttan geldiğini ilgili ekranda inceleyin; muhasebe programındaki hesabı veya program kaydını düzeltin.',
    basis: 'Muhasebe programından alınan mizan ile ilgili ekran kayıtlarının çapraz kontrolü.',
    figures: [
      { label: 'Muhasebe tutarı', figure: accounting },
      { label: 'Program kaydı', figure: recorded },
      { label: 'Fark', figure: diff },
    ],
    sourceRef: `kaynak_capraz:${key}`,
  });
  // The key is returned beside the items because an empty list alone wouldn't tell which
  // comparison was judged.
  return { anahtar, items };
}
