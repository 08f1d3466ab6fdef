/*
 * Finds the exchange losses in a trial balance that the financing-expense restriction may touch.
 * Matching lines are netted and summed into one loss, and the same lines become its sources. The
 * caller gets a function for the explanatory note too, because the lower and upper bounds are
 * known only to it.
 */
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '../../analiz/tablolar/lines/source-refs.ts';
import { type Decimal, toMoney } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatTRY } from '../../text/display.ts';
import { sifirAlti, topla } from '../hesap/arithmetic.ts';

/**
 * Matched as prefixes, so sub-accounts count. The notes spell out 656 as text and don't follow a
 * change here.
 */
export const FGK_FX_LOSS_ACCOUNTS = ['656'] as const;

export const FGK_KUR_FARKI_KAPSAMI = defined(FGK_FX_LOSS_ACCOUNTS, 'KVK md. 11/1-i', '2021-01-01');

type Line = Pick<ParsedMizanLine, 'accountCode' | 'debitBalance' | 'creditBalance'> & {
  accountName?: string;
};

/** The exchange losses that the financing-expense restriction may cover; a trial balance can't tell how much of them. */
export function fgkKurFarki(lines: readonly Line[]) {
  const counted = lines
    .filter(({ accountCode }) => FGK_FX_LOSS_ACCOUNTS.some((prefix) => accountCode.trim().startsWith(prefix)))
    .map((line) => ({ accountName: '', ...line, net: line.debitBalance.minus(line.creditBalance) }))
    .filter(({ net }) => !net.isZero());
  const loss = sifirAlti(toMoney(topla(counted.map(({ net }) => net))));
  return {
    loss,
    sources: counted.map((line) => mizanRef(line, toMoney(line.net))),
    note: (lower: Decimal, upper: Decimal) =>
      `656 Kambiyo Zararları ${formatTRY(loss)}: yabancı kaynak kullanımına bağlı kur farkı giderleri finansman gideri kapsamındadır (${FGK_KUR_FARKI_KAPSAMI.basis}). Borçlardan doğan kısım ve aynı borca ait kur farkı gelirleri (646) mizandan kaynak bazında ayrıştırılamadığı için ${formatTRY(lower)} alt sınırdır; 656'nın tamamı dahil üst sınır ${formatTRY(upper)}.`,
  };
}
