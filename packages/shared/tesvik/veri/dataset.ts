/** Content that ships with the program, with what a user needs to judge how far it can be trusted. */
export interface IncentiveDataset<Data> {
  code: string;
  title: string;
  basis: string;
  validFrom: string;
  /** None while no end is known. */
  validTo: string | null;
  /** How the data was copied, and what the user has to confirm. */
  source: string;
  packageVersion: string;
  status: 'dogrulanmali' | 'dogrulandi';
  data: Data;
}
export type IncentiveDatasetMeta = Omit<IncentiveDataset<unknown>, 'data'>;

const DECISION = '9903 sayılı Yatırımlarda Devlet Yardımları Hakkında Karar';
const GAZETTE = ' (Resmî Gazete 30.05.2025 / 32915).';

export const decisionBasis = (place: string): string => `${DECISION}${place}${GAZETTE}`;

/** What all data sets of the decision share. */
export const DECISION_DATA = {
  validFrom: '2025-05-30',
  validTo: null,
  packageVersion: '2026.10.17',
  status: 'dogrulanmali',
} as const;

const META_KEYS = ['code', 'title', 'basis', 'validFrom', 'source', 'packageVersion', 'status'] as const;

function fail(name: string, message: string): never {
  throw new Error(`Teşvik veri seti ${name}: ${message}`);
}

/** A data set without its basis or validity must not reach a user. */
export function checkMeta(
  name: string,
  dataset: Partial<Record<keyof IncentiveDatasetMeta, unknown>> | undefined,
): void {
  if (!dataset) fail(name, 'dosya okunamadı.');
  for (const key of META_KEYS) {
    const value = dataset[key];
    if (typeof value !== 'string' || !value.trim())
      fail(name, `"${key}" alanı (dayanak ve yürürlük bilgisi) boş olamaz.`);
  }
  if (!/^\d{4}-\d{2}-\d{2}$/.test(String(dataset.validFrom)))
    fail(name, 'yürürlük tarihi YYYY-AA-GG biçiminde olmalıdır.');
}
