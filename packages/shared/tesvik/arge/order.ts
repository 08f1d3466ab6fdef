/*
 * Checks how the two sides of an R&D order split its deduction, and finds the share that falls to
 * the company itself. Both exported functions read the entered texts through parseShare, which
 * tells a share not entered (null) from one that can't be used (undefined). assessOrder takes one
 * order and gathers every issue without stopping at the first. ownOrderShare takes all orders of a
 * project and gives one percentage, or a sentence that says why there is none.
 */
import { type Decimal, decimalText, HUNDRED } from '../../money/decimal.ts';
import { readDecimal } from '../../text/display.ts';
import {
  ARGE_IND_NOTIFICATION_LABELS,
  type ArgeIssue,
  type ArgeNotification,
  type ArgeSide,
} from './records.ts';

export interface ArgeOrder {
  label: string;
  /** Percentages as decimal text. */
  ordererSharePercent: string | null;
  performerSharePercent: string | null;
  shareBasis: string | null;
  contractRef: string | null;
  contractDate: string | null;
  ordererSide: ArgeSide;
  performerSide: ArgeSide;
  notification: ArgeNotification;
  notificationDate: string | null;
}

export const ORDER_SHARE_STATES = ['belirli', 'belirsiz', 'gecersiz'] as const;

/**
 * A split is 'belirli' once both shares are there and don't exceed 100 together; it may still
 * leave points undistributed.
 */
export interface OrderAssessment {
  shareState: (typeof ORDER_SHARE_STATES)[number];
  ordererShare: string | null;
  performerShare: string | null;
  /** Points that neither side gets. */
  undistributed: string | null;
  issues: ArgeIssue[];
}

/** `undefined` for a text that is no percentage. */
function parseShare(text: string | null): Decimal | null | undefined {
  // Null or empty text means not entered. The text "0" is not empty and counts as a share of zero.
  if (!text) return null;
  const share = readDecimal(text);
  // Both 0 and 100 are allowed. The test on `share` asks only whether a number was read, for a
  // Decimal of zero is an object and thus truthy.
  return share && !share.isNegative() && share.lessThanOrEqualTo(HUNDRED) ? share : undefined;
}

/**
 * How the law shares the deduction of ordered R&D. Which of the two holds depends on the orderer, whom the record
 * doesn't know, so the shares are entered.
 */
export const LEGAL_ORDER_SHARES =
  '5746 sayılı Kanun md. 3/9: sipariş bir Ar-Ge ya da tasarım merkezine verildiyse iki tarafa da yüzde 50; sipariş veren gelir ya da kurumlar vergisi mükellefi değilse tamamı yapana.';

/** How the two sides of ordered R&D share its deduction. No share is ever taken for granted. */
export function assessOrder(order: ArgeOrder): OrderAssessment {
  const { ordererSharePercent, performerSharePercent, notification } = order;
  const issues: ArgeIssue[] = [];
  const add = (code: string, severity: ArgeIssue['severity'], text: string) =>
    issues.push({ code, severity, message: `Sipariş "${order.label}": ${text}` });

  const shares = [parseShare(ordererSharePercent), parseShare(performerSharePercent)];
  const invalid = shares.includes(undefined);
  // One unusable share drops both, so the other side's valid figure isn't shown alone. The
  // defaults turn the gaps of the empty array into null.
  const [orderer = null, performer = null] = invalid ? [] : shares;
  let shareState: OrderAssessment['shareState'] = 'belirli';
  let undistributed: Decimal | null = null;
  if (invalid) {
    shareState = 'gecersiz';
    add('pay_gecersiz', 'kritik', 'pay 0 ile 100 arasında bir sayı olmalıdır.');
  } else if (!orderer || !performer) {
    shareState = 'belirsiz';
    add(
      'pay_belirsiz',
      'uyari',
      `sipariş veren ve yapanın indirim payı sözleşmeden ya da mevzuattan yazılmamış; varsayılan pay uygulanmaz, dağılım hesaplanamaz. ${LEGAL_ORDER_SHARES}`,
    );
  } else {
    // Shares of 0 and 100 get here too and add up to 100 without an issue.
    const sum = orderer.plus(performer);
    // 60 and 50 make 110: the state becomes 'gecersiz', but both shares are still returned as
    // entered.
    if (sum.greaterThan(HUNDRED)) {
      shareState = 'gecersiz';
      add('pay_asiyor', 'kritik', `payların toplamı yüzü aşıyor (${sum.toFixed()}).`);
    }
    // 40 and 50 leave 10 points undistributed. That is only a notice, and the state stays
    // 'belirli'.
    if (sum.lessThan(HUNDRED)) {
      undistributed = HUNDRED.minus(sum);
      add(
        'pay_dagitilmamis',
        'bilgi',
        `payların toplamı yüzün altında; dağıtılmamış pay ${undistributed.toFixed()} puandır. Bu durumun mevzuata uygunluğunu kaynaktan teyit edin.`,
      );
    }
  }
  // Looks at the raw texts, so a share that could not be read asks for its basis as well.
  if ((ordererSharePercent || performerSharePercent) && !order.shareBasis)
    add(
      'pay_dayanagi_yok',
      'uyari',
      'pay yazılmış, ancak payın dayanağı (sözleşme maddesi ya da mevzuat) yazılmamış.',
    );
  // Either the number or the date is enough to keep this quiet.
  if (!order.contractRef && !order.contractDate)
    add('sozlesme_yok', 'uyari', 'sözleşme numarası ve tarihi yazılmamış.');
  if (order.ordererSide === 'belirsiz' || order.performerSide === 'belirsiz')
    add(
      'taraf_yeri_belirsiz',
      'uyari',
      'sipariş veren ya da yapanın yurt içi / yurt dışı olduğu belirlenmemiş; bildirim ve pay kuralları buna göre değişebilir.',
    );
  // The three notification checks exclude one another; 'gerekmiyor' raises nothing, nor does
  // 'yapildi' with a date.
  if (notification === 'gerekli')
    add(
      'bildirim_bekliyor',
      'kritik',
      `bildirim gerekli olarak işaretli ve yapılmamış (${ARGE_IND_NOTIFICATION_LABELS.gerekli}).`,
    );
  if (notification === 'belirsiz')
    add('bildirim_belirsiz', 'uyari', 'bildirim yükümlülüğünün olup olmadığı belirlenmemiş.');
  if (notification === 'yapildi' && !order.notificationDate)
    add('bildirim_tarihi_yok', 'bilgi', 'bildirim yapıldı olarak işaretli, ancak tarihi yazılmamış.');
  return {
    shareState,
    ordererShare: decimalText(orderer),
    performerShare: decimalText(performer),
    undistributed: decimalText(undistributed),
    issues,
  };
}

export interface OwnOrder extends Pick<ArgeOrder, 'ordererSharePercent' | 'performerSharePercent'> {
  /** The company has given the order; else it carries it out. */
  isOrderer: boolean;
}

/** The percentage of an ordered project's spending that the company itself may deduct, or why nobody knows it. */
export function ownOrderShare(orders: readonly OwnOrder[]): Decimal | string {
  // Each order yields a Decimal, null if the share isn't entered, or undefined if it can't be
  // used.
  const shares = orders.map(({ isOrderer, ordererSharePercent, performerSharePercent }) => {
    const [own, other] = [parseShare(performerSharePercent), parseShare(ordererSharePercent)];
    // Two shares above 100 together make the order's split unusable, even though each is valid
    // alone. A missing counterpart doesn't hold back the company's own share.
    if (own && other?.plus(own).greaterThan(HUNDRED)) return undefined;
    return isOrderer ? other : own;
  });
  const [first] = shares;
  // All orders must name the same share, compared by value. 50 and 50 give 50; 50 and 40 give the
  // text about differing shares; 50 and a missing one give the text about a share not entered. No
  // orders leave `first` undefined and end in that second text too.
  if (!first || shares.some((share) => !share?.equals(first)))
    return shares.length > 1 && !shares.some((share) => !share)
      ? 'projenin sipariş sözleşmelerinde farklı paylar yazılı; giderin hangi siparişe ait olduğu belli değil.'
      : `siparişe dayalı projede şirketin indirim payı yazılmamış. ${LEGAL_ORDER_SHARES}`;
  // A share of zero is returned as a Decimal as well, so callers should tell the results apart by
  // type, not by truthiness of the number.
  return first;
}
