/*
 * Sums a ledger's movements per counterparty up to a date and words a balance for a reconciliation
 * letter. The generator goes through the entries in steps, adds up in bigint, and converts to
 * minor numbers only for the sorted result. A balance is debit less credit, so a positive one is
 * the company's claim; the text functions read the direction from that sign and print the amount
 * without it.
 */
import { canonicalCode } from '../../analiz/accounts/account-code.ts';
import { type EngineEntry, ledgerKeyOf } from '../../belge/muavin/entry.ts';
import { forEachInSteps } from '../../data/steps.ts';
import { bigIntToMinor, fromMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoney } from '../../text/display.ts';
import { compareText } from '../../text/folding.ts';

/** A name, with the ledger's first row that gives it. */
interface FirstName {
  text: string;
  rowNo: number;
}

/**
 * With an infinite row number it gives way to the first entry that has a name.
 */
const NO_NAME: FirstName = { text: '', rowNo: Infinity };

/**
 * Blank texts never replace a name, and on equal row numbers the name already known stays. An
 * entry without a row number counts as row 0 and so comes before numbered rows from 1 on.
 */
const earlier = (known: FirstName, text: string | null | undefined, rowNo = 0): FirstName =>
  rowNo < known.rowNo && text?.trim() ? { text: text.trim(), rowNo } : known;

/** Every counterparty that has a movement until the date, also one whose balance is closed; by title. */
export function* cariBakiyeleri(entries: Iterable<EngineEntry>, asOf: string) {
  const sums = new Map<
    string,
    { cari: FirstName; hesap: FirstName; count: number; debit: bigint; credit: bigint }
  >();
  // One file may write "120 01 015" where another has "120.01.015".
  const spellings = new Map<string, string>();
  // Caches the key for each raw spelling, so the canonical code is worked out once per spelling
  // and not once per entry.
  const keys = new Map<string, string>();
  // The first spelling met becomes the key for all that share its canonical code, so the order of
  // the entries decides which spelling the result shows.
  const keyOf = (spelling: string): string => {
    const code = canonicalCode(spelling);
    const key = spellings.get(code) ?? spelling;
    spellings.set(code, key);
    keys.set(spelling, key);
    return key;
  };
  yield* forEachInSteps(entries, (entry) => {
    // Dates are compared as text, which orders them correctly only in year-month-day form. An
    // entry on the date itself still counts.
    if (entry.txDate > asOf) return;
    const own = ledgerKeyOf(entry);
    const key = keys.get(own) ?? keyOf(own);
    const sum = sums.get(key) ?? { cari: NO_NAME, hesap: NO_NAME, count: 0, debit: 0n, credit: 0n };
    sums.set(key, sum);
    sum.cari = earlier(sum.cari, entry.counterpartyName, entry.rowNo);
    sum.hesap = earlier(sum.hesap, entry.accountName, entry.rowNo);
    sum.count++;
    sum.debit += entry.debitMinor;
    sum.credit += entry.creditMinor;
  });
  // The title falls back from the counterparty's name to the account's name and then to the key,
  // so it is never blank for a counterparty with a code.
  return Array.from(sums, ([anahtar, { cari, hesap, count, debit, credit }]) => ({
    anahtar,
    unvan: cari.text || hesap.text || anahtar,
    hareketSayisi: count,
    borcMinor: bigIntToMinor(debit),
    alacakMinor: bigIntToMinor(credit),
    bakiyeMinor: bigIntToMinor(debit - credit),
  })).sort((a, b) => compareText(a.unvan, b.unvan) || compareText(a.anahtar, b.anahtar));
}

interface Balance {
  balanceMinor: number;
  currency: string;
}

/** Seen from the company. */
export const bakiyeYonu = (minor: number) => (minor > 0 ? 'alacakli' : minor < 0 ? 'borclu' : 'sifir');

export const letterMoney = (minor: number, currency: string): string =>
  formatMoney(fromMinor(minor), currency, { showCode: currency !== 'TRY' });

/**
 * The words are from the counterparty's side and so the reverse of bakiyeYonu: where the company
 * is the creditor, the other's account shows a debit balance.
 */
const SIDE_NAMES = { alacakli: 'borç bakiyesi', borclu: 'alacak bakiyesi', sifir: 'bakiye yok' } as const;

export const bakiyeMetni = ({ balanceMinor, currency }: Balance): string =>
  `${letterMoney(Math.abs(balanceMinor), currency)} (${SIDE_NAMES[bakiyeYonu(balanceMinor)]})`;

export function bakiyeCumlesi(
  { balanceMinor, currency, asOfDate }: Balance & { asOfDate: string },
  company: string,
): string {
  const amount = letterMoney(Math.abs(balanceMinor), currency);
  const part = {
    alacakli: `cari hesabınız ${amount} tutarında borç bakiyesi vermektedir; yani kayıtlarımıza göre ${company} sizden ${amount} alacaklıdır`,
    borclu: `cari hesabınız ${amount} tutarında alacak bakiyesi vermektedir; yani kayıtlarımıza göre ${company} size ${amount} borçludur`,
    sifir: `cari hesabınızda bakiye bulunmamaktadır (${amount})`,
  }[bakiyeYonu(balanceMinor)];
  return `Kayıtlarımıza göre ${formatDateTR(asOfDate)} tarihi itibarıyla ${part}. Kayıtlarınızla mutabık olup olmadığınızı aşağıdaki cevap bölümünü doldurup imzalayarak bildirmenizi rica ederiz.`;
}
