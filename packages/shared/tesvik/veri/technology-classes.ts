import { naceNameOf } from '../../sirket/companies/nace-rev2.ts';
import { DECISION_DATA, decisionBasis, type IncentiveDataset } from './dataset.ts';

export const TESVIK_TECHNOLOGY_LABELS = {
  yuksek: 'Yüksek teknoloji',
  orta_yuksek: 'Orta-yüksek teknoloji',
  diger: 'Diğer',
} as const;
export type TechnologyClass = keyof typeof TESVIK_TECHNOLOGY_LABELS;
export const TECHNOLOGY_CLASSES = Object.keys(TESVIK_TECHNOLOGY_LABELS) as readonly TechnologyClass[];

export interface TechnologyRule {
  /** Holds for this NACE Rev.2.1 code and all codes below it. */
  code: string;
  class: TechnologyClass;
  note: string;
}

const rules = (technology: TechnologyClass, codes: readonly string[]): TechnologyRule[] =>
  codes.map((code) => ({ code, class: technology, note: `EK-1, NACE ${code}` }));

export const technology: IncentiveDataset<{ rules: readonly TechnologyRule[] }> = {
  ...DECISION_DATA,
  code: 'tesvik.teknoloji-siniflari',
  title: 'Teknoloji sınıfları (EK-1)',
  basis: decisionBasis(' EK-1: yüksek ve orta-yüksek teknoloji sınıfındaki faaliyetler'),
  source:
    'NACE Rev.2.1 kodlarına göredir. Sınıf faaliyet koduna bakar; ürünün öncelikli ürün listesinde (GTİP) olup olmadığı ayrıca doğrulanmalıdır.',
  data: {
    rules: [
      ...rules('yuksek', ['21', '26', '30.3']),
      ...rules('orta_yuksek', ['20', '25.3', '27', '28', '29', '30.2', '30.4', '30.9', '32.5']),
    ],
  },
};

export interface TechnologyMatch {
  class: TechnologyClass;
  /** None for a class that follows from being on no list. */
  rule?: TechnologyRule;
}

/** The class of a code such as "25.99"; none when the code is unknown or too short to tell. */
export function technologyOf(code: string): TechnologyMatch | null {
  const rule = technology.data.rules.find((known) => code.startsWith(known.code));
  if (rule) return { class: rule.class, rule };
  const tooShort = technology.data.rules.some((known) => known.code.startsWith(code));
  return !tooShort && naceNameOf(code) ? { class: 'diger' } : null;
}
