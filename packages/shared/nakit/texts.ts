// What the cash screens and their reports say alike.

import { installmentLabel, productTitle } from '../banka/kredi/product.ts';
import type { Approval } from '../contracts/nakit/approvals.ts';
import type { BalanceView } from '../contracts/nakit/balances.ts';
import type { AttentionView, DueItem, ForecastView } from '../contracts/nakit/daily-views.ts';
import { D } from '../money/decimal.ts';
import { formatDate } from '../text/dates.ts';
import { BILGI_BEKLENIYOR, EMPTY_VALUE, formatMoney } from '../text/display.ts';
import type { FigureDto } from '../wire/figure-dto.ts';
import { APPROVAL_STATUS_LABELS } from './records/statuses.ts';
import { DAILY_CARD_WINDOWS } from './thresholds.ts';

/** "Taksitli ticari kredi · K-12 · 3. taksit / 12" */
export const itemLabel = (item: DueItem): string =>
  `${productTitle(item)}${item.installmentId ? ` · ${installmentLabel(item.seqNo, item.installmentCount)}` : ''}`;

export const isPartlyPaid = ({ installmentId, paidMinor }: DueItem): boolean =>
  installmentId !== null && paidMinor > 0;

export const dueStatus = (item: DueItem): string =>
  [
    item.overdue && 'Gecikmiş',
    item.postponed && `Ertelendi (takip ${formatDate(item.followupDate)})`,
    isPartlyPaid(item) && 'Kısmen ödendi',
    item.openApprovals > 0 && 'Onay bekliyor',
    !item.amountKnown && 'Tutar eksik',
    !item.dueDate && 'Vade eksik',
  ]
    .filter(Boolean)
    .join(', ') || EMPTY_VALUE;

export const balancePlaceText = ({
  accountLabel,
  bankName,
}: Pick<BalanceView, 'accountLabel' | 'bankName'>): string => accountLabel ?? bankName ?? 'Kasa';

export function forecastSentence({
  currency,
  projected: { value, note },
}: ForecastView['byCurrency'][number]): string {
  if (value === null)
    return `${currency}: 30 gün sonu tahmini hesaplanamadı. ${note ?? 'Güncel bakiye veya ödeme tutarı eksik.'}`;
  const opening = `${currency}: 30 gün sonunda`;
  if (D(value).isZero())
    return `${opening} serbest bakiye ile ödemeler birbirini karşılıyor; beklenmeyen bir ödeme için tampon kalmıyor.`;
  return D(value).isNegative()
    ? `${opening} ${formatMoney(value, currency)} açık bekleniyor; kalan ödemeler serbest bakiye ile beklenen tahsilatı aşıyor. Tahsilatları hızlandırmayı, ödeme tarihlerini bankayla görüşmeyi veya kullanılabilir kredi limitini Banka > Limit ve Findeks ekranında kontrol etmeyi değerlendirin.`
    : `${opening} ${formatMoney(value, currency)} artı bakiye bekleniyor; ödemeler serbest bakiye ve beklenen tahsilatla karşılanıyor.`;
}

export function attentionAdvice({
  overdue,
  dueToday,
  pendingApprovals,
  tasks,
  issues,
  alerts,
}: AttentionView): string[] {
  const lateTasks = tasks.filter((task) => task.overdue).length;
  const critical = alerts.filter(({ severity }) => severity === 'kritik').length;
  const advice: [count: number, sentence: string][] = [
    [
      overdue.length,
      `Geciken ${overdue.length} ödeme var: ödendiyse "Ödendi" olarak işaretleyin, ödenmediyse bankayla görüşüp takip gününü güncelleyin.`,
    ],
    [
      dueToday.length,
      `Bugün vadesi gelen ${dueToday.length} ödeme için hesap bakiyesini kontrol edin; ödeme talebi hazırlanmadıysa Ödeme Onayları ekranından talep açın.`,
    ],
    [
      pendingApprovals,
      `${pendingApprovals} ödeme talebi onay veya ödeme bekliyor; Ödeme Onayları ekranında sonuçlandırın.`,
    ],
    [lateTasks, `Vadesi geçen ${lateTasks} görev var; tamamlayın veya sorumluyla yeni bir tarih belirleyin.`],
    [
      issues.length,
      `${issues.length} veri uyarısı var; Veri > Veri Sağlığı ekranının Veri kontrolü sekmesinde kaynağı açıp kaydı düzeltin. Program kayıtları kendisi düzeltmez.`,
    ],
    [critical, `${critical} kritik alarm açık; kaynağını açıp koşulu ortadan kaldırın veya alarmı kapatın.`],
  ];
  const due = advice.filter(([count]) => count > 0).map(([, sentence]) => sentence);
  return due.length
    ? due
    : [
        'Bugün için dikkat gerektiren kalem yok; 30 gün sonu nakit tahminini Günlük Finans ekranından izlemeye devam edin.',
      ];
}

export const approvalFlags = ({ sourceChanged, exceedsRemaining, paymentReversed }: Approval): string[] => [
  ...(sourceChanged ? ['Kayıt değişti'] : []),
  ...(exceedsRemaining ? ['Tutar kalanı aşıyor'] : []),
  ...(paymentReversed ? ['Ödeme geri alındı'] : []),
];

export const approvalStatusText = (request: Approval): string =>
  [APPROVAL_STATUS_LABELS[request.status], ...approvalFlags(request)].join(' · ');

/** Each amount with its currency code. A sum that lacks some amounts says so; one of which none is known is none. */
export const currencyAmountsText = (totals: readonly { currency: string; figure: FigureDto }[]): string =>
  totals
    .map(({ currency, figure: { value, status } }) => {
      const partial = status === 'kismi';
      if (value === null || (partial && D(value).isZero())) return `${currency}: ${BILGI_BEKLENIYOR}`;
      return formatMoney(value, currency, { showCode: true }) + (partial ? ' (kısmi)' : '');
    })
    .join(' · ');

/** Said beside the lists that hold the payments of bank products only. */
export const OTHER_PAYMENTS =
  'Vergi, maaş gibi planlı ödemeler Günlük Finans ekranının Bakiye ve tahsilatlar sekmesinde, yazılan çekler Yazılan Çekler ekranındadır.';

export const cardTitle = (days: number): string => (days === 1 ? 'Bugün' : `${days} gün içinde`);

/** The windows for which due payments are listed. */
export const DUE_RANGES = [
  ...[...DAILY_CARD_WINDOWS.value, 90].map((days) => ({ value: String(days), label: cardTitle(days) })),
  { value: 'future', label: 'Bugün ve sonrası' },
  { value: 'all', label: 'Geciken ve vadesizlerle tümü' },
];

export const MONTH_SPANS = [3, 6, 12, 24].map((months) => ({ value: String(months), label: `${months} ay` }));
