// The method settings of the investment tools. None of them is a legal value.
import { defined } from '../../money/defined.ts';

const SINCE = '2026-01-01';

export const IRR_SOLVER = defined(
  {
    tolerance: '0.0000000001',
    floorRate: '-0.9999',
    maxIterations: 50,
    initialGuess: '0.1',
    bisectionLow: '-0.99',
    bisectionHigh: '10',
    bisectionIterations: 200,
  },
  'Yöntem ayarı: Newton yöntemi, yakınsamazsa ikiye bölme.',
  SINCE,
);

export const NPV_PROFILE = defined(
  { minUpper: '0.3', rateFactor: '2', irrFactor: '1.5', steps: 20 },
  'Gösterim ayarı: eksen iskonto oranını ve iç verim oranını kapsar.',
  SINCE,
);

export const YATIRIM_DECIMALS = defined(
  { rate: 6, ratio: 4, periods: 2, perShare: 4 },
  'Gösterim ayarı: sonuçların ondalık basamakları.',
  SINCE,
);

/**
 * Rates are fractions, so 10 stands for 1000%. Typing 30 for 30% is refused, while 0.3 passes.
 */
export const YATIRIM_LIMITS = defined(
  { maxRate: '10', minSignedRate: '-1' },
  'Girdi sınırı: yazım hatalarını yakalar.',
  SINCE,
);

/**
 * Rate steps are points added to the discount rate, amount steps are relative changes. The zero in
 * the middle of both makes the centre cell of a default matrix equal to the base.
 */
export const SENSITIVITY_DEFAULTS = defined(
  {
    tornadoChange: '0.1',
    criticalCount: 3,
    rateSteps: ['-0.04', '-0.02', '0', '0.02', '0.04'],
    amountSteps: ['-0.2', '-0.1', '0', '0.1', '0.2'],
  },
  'Yöntem ayarı: hassasiyet analizinin varsayılan adımları.',
  SINCE,
);

/**
 * expectedNpvOf uses this tolerance too, for the sum of the probabilities: three times 0.3333 is
 * 0.0001 short of 1 and is refused. Halving the range from 0 to 10 brings it below the tolerance
 * after 27 steps, so 60 leave ample room.
 */
export const BREAK_EVEN_SEARCH = defined(
  { low: '0', high: '10', tolerance: '0.0000001', iterations: 60 },
  'Yöntem ayarı: eşik çarpanı ikiye bölmeyle aranır.',
  SINCE,
);

export const RISK_LEVEL_RULE = defined(
  { highBelow: '0.1', mediumBelow: '0.25' },
  'Basit kural: net bugünkü değeri sıfırlayan satış düşüşünün büyüklüğü.',
  SINCE,
);

export const DCF_MATRIX = defined(
  {
    discountSteps: ['-0.02', '-0.01', '0', '0.01', '0.02'],
    growthSteps: ['-0.02', '-0.01', '0', '0.01', '0.02'],
    multipleSteps: ['-2', '-1', '0', '1', '2'],
  },
  'Yöntem ayarı: değerleme matrisinin adımları.',
  SINCE,
);

export const TERMINAL_SHARE_NOTE = defined(
  '0.75',
  'Basit kural: değerin dörtte üçünden fazlası terminal değerden geliyorsa uyarılır.',
  SINCE,
);

export const MIN_RECOMMENDED_PEERS = defined(3, 'Basit kural: medyan için en az üç emsal.', SINCE);

/**
 * A basis point is a hundredth of a percent, so the shifts run from −200 to +200 of them, without
 * a zero step.
 */
export const BOND_SETTINGS = defined(
  { basisPoint: '0.0001', yearDays: 365, yieldShifts: ['-0.02', '-0.01', '-0.005', '0.005', '0.01', '0.02'] },
  'Yöntem ayarı: bonoda 365 gün üzerinden basit faiz; bir baz puanın altındaki fark başabaş sayılır.',
  SINCE,
);

/**
 * Monthly, 360 periods are 30 years. prepareFeasibility still accepts exactly this many.
 */
export const YATIRIM_MAX_PERIODS = 360;
export const YATIRIM_MAX_DCF_YEARS = 15;
export const YATIRIM_MAX_PEERS = 30;
export const BOND_COUPON_FREQUENCIES = [1, 2, 4, 12] as const;

export const YATIRIM_DISCLAIMER =
  'Sonuçlar girilen varsayımlara dayanan karar destek tahminleridir; yatırım tavsiyesi değildir ve gerçek bir yatırım, ödeme veya bütçe kaydı oluşturmaz.';
