/*
 * Measures how much of a company's capital and legal reserves its losses have used up, and grades
 * the loss from level 0 to 3. capitalAccountsOf reads the capital accounts from a trial balance,
 * while equity and thresholds are separate inputs. ttk376Degerlendir builds the base and the
 * adjusted equity, derives the loss from their ratio and compares it with the thresholds. Without
 * capital or thresholds it returns HESAPLANAMADI with a reason and whatever could still be worked
 * out.
 */
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, ONE, toMoney, toRatio, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { formatTRY } from '#shared/text/display.ts';
import { formatFraction } from '#shared/text/numbers.ts';
import type { ComplianceStatus } from '#shared/uyum/compliance/status.ts';

export const TTK376_OPTIONS = defined(
  { includeSharePremiumInReserves: false },
  'Program yöntemi: kanuni yedek akçe olarak yalnız 540 hesabı alınır.',
  '2012-07-01',
);

interface Ttk376Options {
  includeSharePremiumInReserves: boolean;
  /**
   * Added back to the equity, so that it doesn't count as a loss.
   */
  excludedFxLoss: Decimal;
}

export interface Ttk376Input {
  capital: Decimal;
  /** As a positive amount. */
  unpaidCapital: Decimal;
  legalReserves: Decimal;
  /**
   * Ignored unless the options include it in the reserves.
   */
  sharePremium?: Decimal;
  equity: Decimal;
  /**
   * A fraction such as 0.5. If this or twoThirds is null, the ratio is still calculated but not
   * graded.
   */
  half: Decimal | null;
  twoThirds: Decimal | null;
  options?: Partial<Ttk376Options>;
}

/** No threshold reached, half lost, two thirds lost, over-indebted. */
export type Ttk376Level = 0 | 1 | 2 | 3;

export interface Ttk376Result {
  /**
   * Tells whether a loss ratio exists, not whether a level was assigned: with missing thresholds
   * it is true although the status is HESAPLANAMADI.
   */
  computable: boolean;
  reason: string | null;
  base: Decimal;
  adjustedEquity: Decimal;
  /**
   * Rounded, and negative where the adjusted equity exceeds the base.
   */
  lossRatio: Decimal | null;
  level: Ttk376Level;
  status: ComplianceStatus;
  insolvent: boolean;
  /** The adjusted equity at which the loss is back at the first threshold. */
  targetEquity: Decimal | null;
  options: Ttk376Options;
  detailLines: string[];
}

/**
 * 501 is read from its debit side, which gives the positive amount that the calculation expects.
 */
export const capitalAccountsOf = (lines: readonly ParsedMizanLine[]) => ({
  capital: accountSum(lines, ['500'], 'alacak'),
  unpaidCapital: accountSum(lines, ['501'], 'borc'),
  legalReserves: accountSum(lines, ['540'], 'alacak'),
  sharePremium: accountSum(lines, ['520'], 'alacak'),
});

const STATUS_OF_LEVEL = ['UYGUN', 'DIKKAT', 'RISKLI', 'RISKLI'] as const;

const positive = (amount: Decimal = ZERO) => Decimal.max(amount, ZERO);
const term = (label: string, amount: Decimal) => (amount.isZero() ? '' : ` + ${label} ${formatTRY(amount)}`);

/** Capital loss and over-indebtedness, TTK md. 376. */
export function ttk376Degerlendir(input: Ttk376Input): Ttk376Result {
  const { capital, equity, half, twoThirds } = input;
  // The caller's options come last and win over the defaults.
  const options = { ...TTK376_OPTIONS.value, excludedFxLoss: ZERO, ...input.options };
  const reserves = positive(input.legalReserves);
  const unpaid = positive(input.unpaidCapital);
  const fxLoss = positive(options.excludedFxLoss);
  const premium = options.includeSharePremiumInReserves ? positive(input.sharePremium) : ZERO;
  const base = toMoney(capital.plus(reserves).plus(premium));
  // Capital not yet paid in lowers the equity without being a loss. With equity of 40,000 and
  // 30,000 unpaid, 70,000 is set against a base of 120,000, which stays below half lost.
  const adjustedEquity = toMoney(equity.plus(unpaid).plus(fxLoss));
  const detailLines = [
    `Taban = 500 Sermaye ${formatTRY(capital)} + 540 Yasal Yedekler ${formatTRY(reserves)}${term('520 İhraç Primleri', premium)} = ${formatTRY(base)}`,
    `Düzeltilmiş özkaynak = özkaynak ${formatTRY(equity)} + 501 Ödenmemiş Sermaye ${formatTRY(unpaid)}${term('hariç tutulan kur farkı zararı', fxLoss)} = ${formatTRY(adjustedEquity)} (ödenmemiş sermaye zarar sayılmaz)`,
  ];
  // Holds the detailLines array itself, so lines pushed later also appear in the results built
  // from this.
  const known = { base, adjustedEquity, options, detailLines };
  // Also keeps a zero base out of the division below.
  if (!capital.greaterThan(0))
    return {
      ...known,
      computable: false,
      lossRatio: null,
      insolvent: false,
      targetEquity: null,
      reason: `500 Sermaye hesabı mizanda bulunamadı veya sıfır (${formatTRY(capital)}); TTK 376 testi hesaplanamadı.`,
      level: 0,
      status: 'HESAPLANAMADI',
    };

  // The unrounded loss is what gets graded. Equity of 60,000.01 on a base of 120,000 must stay
  // below one half, which rounding could undo.
  const loss = ONE.minus(adjustedEquity.div(base));
  const lossRatio = toRatio(loss);
  // Equity of exactly zero isn't over-indebted; its loss of 1 falls under level 2.
  const insolvent = adjustedEquity.lessThan(0);
  detailLines.push(
    `Kayıp oranı = 1 − (düzeltilmiş özkaynak ${formatTRY(adjustedEquity)} / taban ${formatTRY(base)}) = ${loss.greaterThan(0) ? formatFraction(lossRatio) : '%0 (kayıp yok)'}`,
  );
  // With a base of 120,000 and a half of 0.5, targetEquity is 60,000.
  const measured = {
    ...known,
    computable: true,
    lossRatio,
    insolvent,
    targetEquity: half && toMoney(base.times(ONE.minus(half))),
  };
  // Over-indebtedness needs no threshold, so level 3 is kept even here.
  if (!half || !twoThirds)
    return {
      ...measured,
      reason:
        'TTK376_YARI_ESIK ve TTK376_UCTEIKI_ESIK parametreleri tanımlı değil; kayıp oranı hesaplandı ancak kademe atanmadı.',
      level: insolvent ? 3 : 0,
      status: 'HESAPLANAMADI',
    };

  detailLines.push(`Eşikler (yasal parametre): ${formatFraction(half)} · ${formatFraction(twoThirds)}`);
  // Over-indebtedness goes first because levelOf would return 2 for any loss above two thirds.
  const level = insolvent ? 3 : levelOf(loss, half, twoThirds);
  return { ...measured, reason: null, level, status: STATUS_OF_LEVEL[level] };
}

function levelOf(loss: Decimal, half: Decimal, twoThirds: Decimal): Ttk376Level {
  // The higher threshold is tested first, since a loss that reaches it reaches half too. Both
  // count as reached on equality.
  if (loss.gte(twoThirds)) return 2;
  return loss.gte(half) ? 1 : 0;
}

/** What each level says and what the law then asks for. */
export const TTK376_LEVEL_TEXTS: Readonly<Record<Ttk376Level, { result: string; action: string }>> = {
  0: {
    result: 'Sermaye ve kanuni yedek akçelerde yasal eşiğe ulaşan bir kayıp yok.',
    action: 'Özkaynağı ara dönemlerde de izleyin.',
  },
  1: {
    result: 'Sermaye ile kanuni yedek akçeler toplamının en az yarısı karşılıksız kalmış.',
    action: 'Genel kurulu hemen toplantıya çağırın ve iyileştirici önlemleri sunun (TTK md. 376/1).',
  },
  2: {
    result: 'Sermaye ile kanuni yedek akçeler toplamının en az üçte ikisi karşılıksız kalmış.',
    action:
      'Genel kurul sermayenin üçte biriyle yetinmeye veya sermayenin tamamlanmasına karar vermezse şirket kendiliğinden sona erer; genel kurulu derhal toplayın (TTK md. 376/2).',
  },
  3: {
    result: 'Özkaynak negatif: kayıtlı değerlere göre şirket borca batık görünüyor.',
    action:
      'Aktifleri hem işletmenin devamlılığı esasına hem muhtemel satış fiyatlarına göre değerleyen ara bilanço çıkarın; borca batıklık sürüyorsa mahkemeye bildirim gerekir (TTK md. 376/3).',
  },
};
