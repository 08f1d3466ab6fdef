/*
 * Holds the cut-offs and Turkish wording of the Beneish zones and writes them out as a one-line
 * legend. The legend is built from the same model that holds the thresholds, so a changed
 * threshold or label shows up in it without a second edit. A higher score is the worse one.
 */
import { defined } from '../money/defined.ts';

/**
 * From the highest scores to the lowest; the type below follows from this list.
 */
export const BENEISH_ZONES = ['YUKSEK', 'SINIRDA', 'DUSUK'] as const;
export type BeneishZone = (typeof BENEISH_ZONES)[number];

/**
 * The part of the model that the legend needs, so a model without meanings can be written out too.
 */
interface ZoneModel {
  thresholds: { high: string; low: string };
  zones: Readonly<Record<BeneishZone, { label: string }>>;
}

interface BeneishModel extends ZoneModel {
  zones: Readonly<Record<BeneishZone, { label: string; meaning: string }>>;
}

/** Above `high` a company's figures resemble those of companies that manipulated their earnings. */
export const BENEISH_M_SCORE = defined<BeneishModel>(
  {
    thresholds: { high: '-1.78', low: '-2.22' },
    zones: {
      YUKSEK: {
        label: 'Yüksek',
        meaning:
          'Mali tablolar, kârını olduğundan farklı gösteren şirketlerin tablolarına benziyor; skoru yükselten kalemler incelenmelidir.',
      },
      SINIRDA: {
        label: 'Sınırda',
        meaning: 'Skor iki eşiğin arasında; skoru yükselten kalemler gözden geçirilmelidir.',
      },
      DUSUK: {
        label: 'Düşük',
        meaning: 'Mali tablolar, kârını olduğundan farklı gösteren şirketlerin tablolarına benzemiyor.',
      },
    },
  },
  'M. D. Beneish, "The Detection of Earnings Manipulation", Financial Analysts Journal 55/5 (1999).',
  '1999-09-01',
);

export function beneishZoneText({ thresholds, zones }: ZoneModel): string {
  const written = (threshold: string) => threshold.replace('.', ',').replace('-', '−');
  const [high, low] = [written(thresholds.high), written(thresholds.low)];
  const label = (zone: BeneishZone) => zones[zone].label.toLocaleLowerCase('tr');
  return `M > ${high}: ${label('YUKSEK')} · ${low} < M ≤ ${high}: ${label('SINIRDA')} · M ≤ ${low}: ${label('DUSUK')}`;
}

/** "M > −1,78: yüksek · −2,22 < M ≤ −1,78: sınırda · M ≤ −2,22: düşük" */
export const BENEISH_ZONE_TEXT = beneishZoneText(BENEISH_M_SCORE.value);

/** The screen on which the signs of a tax audit stand. */
export const TAX_RISK_ROUTE = '/uyum/denetim-riski';

export const BENEISH_STATE_LABELS = {
  hesaplandi: 'Hesaplandı',
  notr: 'Nötr kabul',
  eksik: 'Hesaplanamadı',
} as const;
