import { toTurkishLower } from '../../text/folding.ts';
import type { RiskBand } from './scoring.ts';

/** An ordinary trial balance fits on one page; of one with tens of thousands of accounts the window shows a part. */
export const ACCOUNT_PAGE_SIZE = 2000;

/** What the list of scanned accounts is narrowed to. An empty value asks for everything. */
export interface AccountFilter {
  /** A part of the code or the name. */
  ara: string;
  bant: RiskBand | null;
  sinif: string;
  enAz: number;
  isabetli: boolean;
}

interface ScannedAccount {
  code: string;
  name: string;
  klass: string;
  band: RiskBand;
  score: number;
  hits: readonly unknown[];
}

export function accountsMatching<Account extends ScannedAccount>(
  accounts: readonly Account[],
  { ara, bant, sinif, enAz, isabetli }: AccountFilter,
): Account[] {
  const wanted = toTurkishLower(ara.trim());
  return accounts.filter(
    ({ code, name, klass, band, score, hits }) =>
      (!bant || band === bant) &&
      (!sinif || klass === sinif) &&
      score >= enAz &&
      (!isabetli || hits.length > 0) &&
      (!wanted || toTurkishLower(`${code} ${name}`).includes(wanted)),
  );
}
