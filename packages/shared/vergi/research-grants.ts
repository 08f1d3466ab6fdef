// Research grants that the books show among the year's income, where corporate tax would take its part of them.
import type { Decimal } from '../money/decimal.ts';
import { formatTRY } from '../text/display.ts';
import { foldChars } from '../text/folding.ts';
import { withShortGrantors } from '../text/grantor-names.ts';
import { topla } from './hesap/arithmetic.ts';

/** Where the books may show them as income. */
export const GRANT_ACCOUNTS = ['602', '649', '679'];
/** Neither the premiums nor the tax of research wages. */
const RESEARCH_GRANT =
  /^(?!.*(sgk|sigorta|prim|stopaj|vergi|5746|4691)).*(tubitak|teydeb|\bar-?ge\b.*(hibe|deste[kg]))/;

interface BookedAccount {
  kod: string;
  ad: string;
  /** Debit less credit. */
  net: Decimal;
}

/** Tells of them, for a grant that is kept in a fund of its own isn't taxed (5746 art. 3/7). */
export function researchGrantsInProfit(lines: readonly BookedAccount[]): string | null {
  const grants = lines.filter(
    ({ kod, ad, net }) =>
      GRANT_ACCOUNTS.some((account) => kod.startsWith(account)) &&
      net.isNegative() &&
      RESEARCH_GRANT.test(withShortGrantors(foldChars(ad))),
  );
  if (!grants.length) return null;
  const sum = formatTRY(topla(grants.map(({ net }) => net)).negated());
  const names = grants.map(({ kod, ad }) => `${kod} ${ad}`).join(', ');
  return `Kârın içinde ${sum} Ar-Ge desteği var (${names}). Özel bir fon hesabında tutulan destek vergilenmez (5746 sayılı Kanun md. 3/7): fona aktarın ve, teknokent istisnasında sayılmadıysa, istisnalara ekleyin.`;
}
