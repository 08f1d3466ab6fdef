import { accountAncestors, anaHesapKodu, canonicalCode } from '../../analiz/accounts/account-code.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';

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

export interface MainAccountTotals extends Movements {
  /** Debit less credit balances. */
  netMinor: number;
}

/** Amounts in kuruş; a balance is none when the trial balance has no such account. */
export interface TrialBalanceTotals extends Movements {
  anaToplamlar: ReadonlyMap<string, MainAccountTotals>;
  kasaBakiyesi: number | null;
  aktifToplami: number | null;
  ortakAlacak: number | null;
  /** By account code, those of parents too. */
  adlar: ReadonlyMap<string, string>;
}

/** Sums a trial balance over the accounts that have no sub-accounts in it. */
export function* mizanOzetiInSteps(lines: readonly TrialBalanceLine[]): Steps<TrialBalanceTotals> {
  const parents = new Set<string>();
  const adlar = new Map<string, string>();
  yield* forEachInSteps(lines, ({ accountCode, accountName }) => {
    const code = canonicalCode(accountCode);
    for (const parent of accountAncestors(code)) parents.add(parent);
    if (!adlar.has(code)) adlar.set(code, accountName);
  });

  const all: MainAccountTotals = { debitMinor: 0, creditMinor: 0, netMinor: 0 };
  const anaToplamlar = new Map<string, MainAccountTotals>();
  yield* forEachInSteps(lines, (line) => {
    const code = canonicalCode(line.accountCode);
    if (parents.has(code)) return;
    const main = anaHesapKodu(code);
    const own = anaToplamlar.get(main) ?? { debitMinor: 0, creditMinor: 0, netMinor: 0 };
    anaToplamlar.set(main, own);
    for (const sums of [all, own]) {
      sums.debitMinor += line.debitTotalMinor;
      sums.creditMinor += line.creditTotalMinor;
      sums.netMinor += line.debitBalanceMinor - line.creditBalanceMinor;
    }
  });

  const balanceOf = (belongs: (main: string) => boolean): number | null => {
    const own = [...anaToplamlar].filter(([main]) => belongs(main));
    return own.length ? own.reduce((sum, [, { netMinor }]) => sum + netMinor, 0) : null;
  };
  return {
    debitMinor: all.debitMinor,
    creditMinor: all.creditMinor,
    anaToplamlar,
    kasaBakiyesi: balanceOf((main) => main === KASA_ANA_KODU),
    aktifToplami: balanceOf((main) => AKTIF_SINIFLARI.includes(main.charAt(0))),
    ortakAlacak: balanceOf((main) => ORTAK_ALACAK_KODLARI.includes(main)),
    adlar,
  };
}
