import type { ParameterReader } from '../../parametre/reader.ts';

/** A legal value that runs out with its law, or with the article on which an exemption rests. */
const LASTS_WITH = {
  '4691_gecici2': 'TGB_KAZANC_ISTISNASI_ORANI',
  '5746': 'ARGE_INDIRIM_ORANI',
} as const;
export type LimitedLaw = keyof typeof LASTS_WITH;

/** The last day of a law that is over on the day; none while it holds, or where the ledger names no end. */
export function endOfLaw(reader: ParameterReader, law: LimitedLaw, day: string): string | null {
  const last = reader.versionsBetween(LASTS_WITH[law], '', '9999').at(-1)?.validTo;
  return last && last < day ? last : null;
}
