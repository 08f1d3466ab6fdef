// What was declared against what was recommended, and rights that are running out.
import type { Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatTRY } from '../../text/display.ts';
import { incentiveName, SGK_LIST_CHECKED_ON } from './catalog.ts';
import { OUTCOME_LABELS, type Outcome, type ReconcileStatus } from './labels.ts';
import type { IncentiveOption } from './options.ts';

const EXPIRY_WARNING_MONTHS = defined(
  3,
  'Ürün ayarı: kalan yararlanma süresi bu kadar aya indiğinde hak kaybı uyarısı gösterilir; mevzuat değeri değildir.',
  SGK_LIST_CHECKED_ON,
);
const RECONCILE_TOLERANCE = defined(
  '0.01',
  'Ürün ayarı: hesaplanan destek ile SGK tahakkukunda görünen tutar arasında bir kuruşa kadar fark kuruş yuvarlaması sayılır.',
  SGK_LIST_CHECKED_ON,
);

/**
 * The two keys are compared with each other, and the two amounts only once the keys agree.
 */
export interface AccrualFacts {
  recommendedKey: string | null;
  calculated: Decimal | null;
  usedKey: string | null;
  accrued: Decimal | null;
  /** What the saved evaluation said of the used incentive. */
  usedOutcome: Outcome | null;
  /** Why more may be paid than was calculated. */
  doubt?: string | undefined;
}

/**
 * Goes from the broadest mismatch to the narrowest and stops at the first: nothing declared, a
 * declared incentive that does not apply, a different one from the recommended, a missing amount,
 * and last the difference in money. Changing the order changes which status a month gets.
 */
export function reconcileSgkAccrual({
  recommendedKey,
  calculated,
  usedKey,
  accrued,
  usedOutcome,
  doubt,
}: AccrualFacts) {
  const result = (status: ReconcileStatus, message: string, difference: Decimal | null = null) => ({
    status,
    difference,
    message,
  });
  const recommended = recommendedKey && incentiveName(recommendedKey);
  if (!usedKey)
    return result(
      'bildirilmedi',
      recommended
        ? `Bu ay için ${recommended} uygun görünüyor ancak bildirgede teşvik kullanılmamış; hak kaybı olabilir. Bildirge süresi geçtikten sonra bu ay için teşvikten yararlanılamaz (5510 ek md. 17).`
        : `Bu ay için bildirgede teşvik kullanılmamış ve uygun bir teşvik de bulunmuyor.${calculated ? '' : ' Bilgisi eksik şartlar var; tamamlayıp ayı yeniden değerlendirin, hak kaybı olabilir.'}`,
    );
  const used = incentiveName(usedKey);
  // Comes before the comparison of keys, so an incentive that no longer applies is reported even
  // if it is also the recommended one. Without a saved outcome the check is skipped.
  if (usedOutcome && usedOutcome !== 'uygun')
    return result(
      'uygun-olmayan-kullanim',
      `Bildirgede kullanılan ${used} bu ay için "${OUTCOME_LABELS[usedOutcome].toLocaleLowerCase('tr')}" görünüyor. Dayanak belgeleri kontrol edin; hatalı yararlanma halinde prim ve gecikme cezası doğabilir.`,
    );
  if (usedKey !== recommendedKey)
    return result(
      'farkli-tesvik',
      `Bildirgede ${used} kullanılmış; program ${recommended ?? 'teşvik kullanılmamasını'} öneriyor. İki seçeneği karşılaştırma tablosundan inceleyin.`,
    );
  // Amounts are objects, so only a missing one stops here; a zero is compared like any other.
  if (!accrued || !calculated)
    return result('bilgi-eksik', 'SGK tahakkukunda görünen destek tutarını girerek hesapla karşılaştırın.');
  const difference = accrued.minus(calculated);
  // The limit itself still agrees: 1000.01 accrued against 1000.00 calculated is a match, 1000.02
  // is a difference.
  if (difference.abs().lte(RECONCILE_TOLERANCE.value))
    return result('uyumlu', 'SGK tahakkuku hesaplanan destekle uyumlu.', difference);
  // The doubt explains only why more was accrued than calculated, so a shortfall gets the general
  // advice even when a doubt is given.
  return result(
    'tutar-farki',
    `SGK tahakkuku hesaplanan destekten ${formatTRY(difference.abs())} ${difference.gt(0) ? 'fazla' : 'eksik'}. ${(difference.gt(0) && doubt) || 'Gün sayısı, prime esas kazanç ve oranları kontrol edin.'}`,
    difference,
  );
}

export interface UsageAlert {
  level: 'kritik' | 'uyari';
  key: string;
  message: string;
}

type Judged = Pick<
  IncentiveOption,
  'key' | 'name' | 'outcome' | 'reasons' | 'entitledMonths' | 'remainingMonths'
>;

/**
 * Only earlier months count as used, so with none remaining the right has ended before this month; that concerns whoever
 * used it last.
 */
function expiryAlert(
  { key, name, entitledMonths, remainingMonths }: Judged,
  previousUsedKey: string | null,
): UsageAlert[] {
  // A right that nobody has begun to use raises no alert, however short it is: 2 of 2 months left
  // is silent, while 2 of 12 warns. With 12 entitled, 4 left is still silent and 3 is the first to
  // warn. At 0 only last month's incentive is reported.
  if (
    remainingMonths === null ||
    remainingMonths === entitledMonths ||
    remainingMonths > EXPIRY_WARNING_MONTHS.value ||
    (!remainingMonths && key !== previousUsedKey)
  )
    return [];
  // Past the check above, 0 is the only falsy value left, so this separates a right that has ended
  // from one that is about to.
  return remainingMonths
    ? [
        {
          level: 'uyari',
          key,
          message: `${name}: ${remainingMonths} ay kaldı; süre dolunca başka uygun teşvik bulunup bulunmadığını şimdiden kontrol edin.`,
        },
      ]
    : [
        {
          level: 'kritik',
          key,
          message: `${name}: yararlanma süresi doldu; bu aydan itibaren bu teşvik uygulanamaz.`,
        },
      ];
}

export function buildUsageAlerts(options: readonly Judged[], previousUsedKey: string | null): UsageAlert[] {
  const alerts = options.flatMap((option) => expiryAlert(option, previousUsedKey));
  // Looks at the outcome and not at the months, so an incentive used last month can get this alert
  // in addition to the one on its expiry. With no previous key nothing matches.
  const lost = options.find(({ key, outcome }) => key === previousUsedKey && outcome !== 'uygun');
  if (lost)
    alerts.push({
      level: 'kritik',
      key: lost.key,
      message: `Önceki ay kullanılan ${lost.name} bu ay uygun görünmüyor: ${lost.reasons[0] ?? 'şartlar sağlanmıyor'} Hak kaybı olabilir; bildirgede teşviki kullanmadan önce kontrol edin.`,
    });
  return alerts;
}
