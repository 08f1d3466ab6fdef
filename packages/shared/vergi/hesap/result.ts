import type { Figure } from '../../money/figure.ts';
import type { VergiAraci } from '../tools.ts';
import type { EksikParametre, KullanilanParametre } from './reader.ts';

export interface VergiKalemi {
  key: string;
  label: string;
  figure: Figure;
  /** A headline of the result. */
  vurgu?: true;
  aciklama?: string;
}

export const VERGI_SUTUN_TURLERI = ['metin', 'para', 'oran', 'sayi', 'tarih'] as const;
export type VergiSutunTuru = (typeof VERGI_SUTUN_TURLERI)[number];

export interface VergiTablosu {
  key: string;
  title: string;
  columns: { key: string; label: string; type: VergiSutunTuru }[];
  /** Amounts and rates as decimal text; none for what isn't known. */
  rows: Record<string, string | null>[];
}

export interface VergiSonuc {
  arac: VergiAraci;
  asOf: string;
  /** Only a legal value that is lacking makes it `eksik`; a lacking input shows as a missing figure. */
  durum: 'eksik' | 'hesaplandi';
  ozet: string;
  kalemler: VergiKalemi[];
  tablolar: VergiTablosu[];
  adimlar: string[];
  uyarilar: string[];
  parametreler: KullanilanParametre[];
  eksikParametreler: EksikParametre[];
  dogrulanmali: boolean;
  /** Facts for journal builders and other tools. */
  bilgiler: Record<string, string | number | boolean | null>;
}

/** The figure of a result's item, also in a stored result. */
export const kalemOf = <F>(
  { kalemler }: { kalemler: readonly { key: string; figure: F }[] },
  key: string,
): F | null => kalemler.find((kalem) => kalem.key === key)?.figure ?? null;

/** A table's columns in the order written: `{ tutar: ['Tutar', 'para'] }`. */
export const sutunlar = (columns: Record<string, readonly [label: string, type: VergiSutunTuru]>) =>
  Object.entries(columns).map(([key, [label, type]]) => ({ key, label, type }));

/** What several calculations warn of; of a warning that not all of them give, which one it is. */
export function uyarilarOf(runs: Readonly<Record<string, VergiSonuc>>): string[] {
  const all = Object.entries(runs);
  const texts = all.flatMap(([name, { uyarilar }]) =>
    uyarilar.map((text) => (all.every(([, run]) => run.uyarilar.includes(text)) ? text : `${name}: ${text}`)),
  );
  return [...new Set(texts)];
}
