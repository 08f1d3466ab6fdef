import { accountAncestors, anaHesapKodu, canonicalCode } from '../../analiz/accounts/account-code.ts';

export const KASA_ANA_KODU = '100';
/** Current and fixed assets in the uniform chart of accounts. */
const AKTIF_SINIFLARI = ['1', '2'];
/** Receivables from partners, short and long term. */
export const ORTAK_ALACAK_KODLARI = ['131', '231'];

interface TrialBalanceLine {
  accountCode: string;
  accountName: string;
  debitTotalMinor: number;
  creditTotalMinor: number;
  debitBalanceMinor: number;
  creditBalanceMinor: number;
}

export interface Movements {
  debitMinor: number;
  creditMinor: number;
}

/** Amounts in kuruş; a balance is none when the trial balance has no such account. */
export interface TrialBalanceTotals extends Movements {
  anaToplamlar: ReadonlyMap<string, Movements>;
  kasaBakiyesi: number | null;
  aktifToplami: number | null;
  ortakAlacak: number | null;
  /** By account code, those of parents too. */
  adlar: ReadonlyMap<string, string>;
}

const add = (sum: Movements | undefined, { debitTotalMinor, creditTotalMinor }: TrialBalanceLine) => ({
  debitMinor: (sum?.debitMinor ?? 0) + debitTotalMinor,
  creditMinor: (sum?.creditMinor ?? 0) + creditTotalMinor,
});

/** Sums a trial balance over the accounts that have no sub-accounts in it. */
export function mizanOzeti(lines: readonly TrialBalanceLine[]): TrialBalanceTotals {
  const coded = lines.map((line) => ({ ...line, code: canonicalCode(line.accountCode) }));
  const parents = new Set(coded.flatMap(({ code }) => accountAncestors(code)));
  const leaves = coded.filter(({ code }) => !parents.has(code));

  const adlar = new Map<string, string>();
  for (const { code, accountName } of coded) if (!adlar.has(code)) adlar.set(code, accountName);

  const anaToplamlar = new Map<string, Movements>();
  for (const line of leaves) {
    const main = anaHesapKodu(line.code);
    anaToplamlar.set(main, add(anaToplamlar.get(main), line));
  }

  const balanceOf = (belongs: (main: string) => boolean): number | null => {
    const own = leaves.filter(({ code }) => belongs(anaHesapKodu(code)));
    if (!own.length) return null;
    return own.reduce((sum, line) => sum + line.debitBalanceMinor - line.creditBalanceMinor, 0);
  };
  return {
    ...leaves.reduce<Movements>(add, { debitMinor: 0, creditMinor: 0 }),
    anaToplamlar,
    kasaBakiyesi: balanceOf((main) => main === KASA_ANA_KODU),
    aktifToplami: balanceOf((main) => AKTIF_SINIFLARI.includes(main.charAt(0))),
    ortakAlacak: balanceOf((main) => ORTAK_ALACAK_KODLARI.includes(main)),
    adlar,
  };
}
