import { BAND_CODES, type BandCode } from '../../analiz/bands.ts';
import { HEALTH_COMPONENT_BAND_SUBSTITUTES } from './components.ts';

/** How grave a band is wherever it is told; a band without an entry is no finding. */
export const SUMMARY_BAND_SEVERITY: Readonly<Partial<Record<BandCode, 'kritik' | 'yuksek'>>> = {
  KRITIK: 'kritik',
  ZAYIF: 'yuksek',
};

export interface Banded {
  group: string;
  band: string | null;
  bands: readonly { band: string; info?: true | undefined }[];
}

/** The band by which a ratio is judged: paying suppliers very late is no excess but, as in the health score, critical. */
export function judgedBand({ group, band, bands }: Banded): BandCode | null {
  const code = BAND_CODES.find((known) => known === band);
  if (!code || bands.some((record) => record.band === code && record.info)) return code ?? null;
  return HEALTH_COMPONENT_BAND_SUBSTITUTES.value[group]?.[code] ?? code;
}

export function bandSeverity(ratio: Banded): 'kritik' | 'yuksek' | null {
  const band = judgedBand(ratio);
  return (band && SUMMARY_BAND_SEVERITY[band]) ?? null;
}
