// Whether a stored journal and the trial balance of its period tell the same.
import type { ConsistencyRecord } from '../../contracts/belge/yevmiye-denetim.ts';
import { type Figure, missing } from '../../money/figure.ts';
import { formatInteger } from '../../text/display.ts';
import { toFigureDto } from '../../wire/figure-dto.ts';
import { journalFigures, moneyText } from './figures.ts';
import type { Movements, TrialBalanceTotals } from './trial-balance-totals.ts';

export interface ConsistencyInput {
  importId: string;
  yevmiye: Movements & { unbalancedVouchers: number };
  /** By main account, in their order. */
  anaToplamlar: readonly (Movements & { mainCode: string })[];
  /**
   * Null when there is none to compare with; the journal's own checks, unbalanced vouchers and row
   * counts, are still made.
   */
  mizan: TrialBalanceTotals | null;
  /** Rows that were read, with those that could not be stored. */
  okunanSatir: number;
  /** Rows that the source told of; none when it told of other rows than were read. */
  kaynakSatir: number | null;
}

const MIZAN_YOK = 'Yevmiyeyle birlikte türetilmiş mizan bulunamadı; iki defter karşılaştırılamadı.';
const KAYNAK_SATIR_YOK = 'Kaynak programın satır sayısı bilinmiyor.';
/**
 * Stands in for an account that one of the books lacks, so its whole sums become the difference.
 */
const NOTHING: Movements = { debitMinor: 0, creditMinor: 0 };

/**
 * Main accounts whose debit or credit total differs between the two books. Without a trial balance
 * the list is empty, which does not mean that they agree; the caller has to tell these cases
 * apart.
 */
function differingAccounts({ anaToplamlar, mizan }: ConsistencyInput) {
  if (!mizan) return [];
  const journal = new Map(anaToplamlar.map((sums) => [sums.mainCode, sums]));
  // Codes of both books, each once: the journal's in their order, then those found only in the
  // trial balance.
  return [...new Set([...journal.keys(), ...mizan.anaToplamlar.keys()])]
    .map((kod) => {
      const inJournal = journal.get(kod) ?? NOTHING;
      const inMizan = mizan.anaToplamlar.get(kod) ?? NOTHING;
      // Debit and credit gaps are added without their signs, so that they can't cancel out: 50 too
      // much debit and 50 too little credit give 100, not 0.
      const difference =
        Math.abs(inJournal.debitMinor - inMizan.debitMinor) +
        Math.abs(inJournal.creditMinor - inMizan.creditMinor);
      return { kod, inJournal, inMizan, difference };
    })
    .filter(({ difference }) => difference !== 0);
}

export function denetleTutarlilik(input: ConsistencyInput): ConsistencyRecord {
  const { importId, yevmiye, mizan, okunanSatir, kaynakSatir } = input;
  const { sources, amount, count } = journalFigures(importId);
  const accounts = differingAccounts(input);
  const unknown = missing(MIZAN_YOK, sources, ['Mizan']);
  // Keeps a missing trial balance from looking like agreement: the number of differing accounts
  // would otherwise be 0, from the empty list.
  const whenCompared = (figure: (totals: TrialBalanceTotals) => Figure) =>
    toFigureDto(mizan ? figure(mizan) : unknown);
  // Positive when the source told of more rows than were read: 1200 against 1180 gives 20. Null
  // stays apart from 0, since an unknown row count is no match.
  const rowGap = kaynakSatir === null ? null : kaynakSatir - okunanSatir;
  const unbalanced = yevmiye.unbalancedVouchers;

  // A check that finds nothing leaves false, 0 or null here, and the filter keeps only the texts.
  const warnings = [
    !mizan && MIZAN_YOK,
    accounts.length && `${formatInteger(accounts.length)} ana hesabın yevmiye ve mizan toplamı farklı.`,
    unbalanced && `${formatInteger(unbalanced)} fişin borç ve alacak toplamı eşit değil.`,
    rowGap && `Kaynak programın bildirdiği satır sayısı okunandan farklı (fark ${formatInteger(rowGap)}).`,
  ].filter((warning) => typeof warning === 'string');

  return {
    durum: stateOf(mizan !== null, warnings.length > 0),
    borcFarki: whenCompared(({ debitMinor }) => amount(yevmiye.debitMinor - debitMinor)),
    alacakFarki: whenCompared(({ creditMinor }) => amount(yevmiye.creditMinor - creditMinor)),
    kaynakSatirFarki: toFigureDto(rowGap === null ? missing(KAYNAK_SATIR_YOK, sources) : count(rowGap)),
    dengesizFisSayisi: toFigureDto(count(unbalanced)),
    farkliHesapSayisi: whenCompared(() => count(accounts.length)),
    farkliHesaplar: accounts.map(({ kod, inJournal, inMizan, difference }) => ({
      kod,
      yevmiyeBorc: moneyText(inJournal.debitMinor),
      yevmiyeAlacak: moneyText(inJournal.creditMinor),
      mizanBorc: moneyText(inMizan.debitMinor),
      mizanAlacak: moneyText(inMizan.creditMinor),
      fark: moneyText(difference),
    })),
    uyarilar: warnings,
  };
}

/**
 * The missing comparison goes first: it puts a warning of its own in the list, so `differs` is
 * true then as well and would wrongly give "fark_var".
 */
function stateOf(compared: boolean, differs: boolean): ConsistencyRecord['durum'] {
  if (!compared) return 'denetlenemedi';
  return differs ? 'fark_var' : 'tutarli';
}
