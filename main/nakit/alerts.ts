/*
 * Works out which cash alerts a company should have on a given day: payments that have fallen due
 * and aren't covered, and bank balances too old to forecast from. The scanner loads the company's
 * data once and hands it to both finders, which store nothing and return the alerts they want. The
 * day of the last scan decides which late payments may still open one.
 */
import { isPastDue } from '#shared/banka/kredi/product.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { accountBalances } from '#shared/nakit/daily/balances.ts';
import { duePayments } from '#shared/nakit/daily/due-payments.ts';
import { balancePlaceText } from '#shared/nakit/texts.ts';
import { BALANCE_ALERT_DAYS, FORECAST_HORIZON_DAYS } from '#shared/nakit/thresholds.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { AlertScanner } from '../bildirim/alert-service.ts';
import { companyScanner, type DesiredAlert } from '../bildirim/company-scanner.ts';
import { lastScanDay } from '../bildirim/last-scan.ts';
import type { DatabaseHandle } from '../db/connection.ts';
import { matchedMinor, staleBalances } from './records/awaited-records.ts';
import { loadNakitData, type NakitData } from './records/cash-data.ts';
import { balanceViewDto } from './records/dtos.ts';

/** `untold` is the first day of which no scan has told yet. */
function dueAlerts(data: NakitData, untold: string): DesiredAlert<'nakit'>[] {
  const { asOf } = data;
  const matched = matchedMinor(data);
  return duePayments(data).flatMap((item) => {
    const { dueDate, payDay, trackingDate, followupDate, installmentId, productType } = item;
    // A payment is told of once its tracking day and its pay day have both come; if one of the
    // three dates is missing it is passed over.
    if (!dueDate || !payDay || !trackingDate || trackingDate > asOf || payDay > asOf) return [];
    const movedMinor = matched.get(installmentId ?? item.productId) ?? 0;
    // Matched money silences the alert only when it covers a known amount: with 999,99 matched of
    // 1.000,00 the alert stays, and so it does when the amount is unknown.
    if (movedMinor && item.amountKnown && movedMinor >= decimalToMinor(item.amount)) return [];
    const daysLate = daysBetween(payDay, asOf) ?? 0;
    const what = installmentId ? `${productType} ${item.seqNo}. taksit` : `${productType} vadesi`;
    const amount = item.amountKnown
      ? `Kalan tutar ${formatMoney(item.amount, item.currency)}.`
      : 'Tutar girilmediği için kalan tutar bilinmiyor.';
    // If the last scan was on the 12th and today is the 15th, `untold` is the 13th. A late payment
    // with a followup date of the 14th may then open an alert, while one of the 8th is keepOnly.
    return {
      kind: 'vade',
      severity: 'uyari',
      companyId: item.companyId,
      entityTable: installmentId ? 'installments' : 'products',
      entityId: installmentId ?? item.productId,
      title: `${data.bankName(item.bankId)}: ${what} ${daysLate ? `${daysLate} gündür gecikmiş` : 'bugün vadeli'}`,
      body: `${what} için vade ${formatDateTR(dueDate)}. ${amount} Ödeme yapıldığında Günlük Finans ekranından "Ödendi" olarak kaydedin; ertelemek için "Ertesi güne aktar" kullanın.`,
      dueDate,
      // An alert opens on the due day, and on the day to which the payment was carried over, whoever closed the first.
      // It also opens when the program is used again after that day.
      causes: followupDate,
      keepOnly: daysLate > 0 && isPastDue(followupDate, untold),
    };
  });
}

const balanceAlerts = (data: NakitData): DesiredAlert<'nakit'>[] =>
  staleBalances(
    data,
    accountBalances(data.balances, data.asOf, { maxAgeDays: BALANCE_ALERT_DAYS.value }).accounts,
  ).map((account) => {
    const view = balanceViewDto(account, data);
    // The alert hangs on the balance record and not on the account, so a newer record that grows
    // old in its turn has an alert of its own.
    return {
      kind: 'veri',
      severity: 'uyari',
      companyId: view.companyId,
      entityTable: 'account_balances',
      entityId: view.id,
      title: `${data.labeler.company(view.companyId)}: ${balancePlaceText(view)} ${view.currency} bakiyesi ${view.ageDays} günlük`,
      body: `Son bakiye kaydı ${formatDateTR(view.balanceDate)} tarihli. ${BALANCE_ALERT_DAYS.value} günden eski bakiyeyle Günlük Finans 30 gün sonu tahmini yapılmaz; Bakiye ve Bloke ekranından güncel bakiyeyi girin.`,
      dueDate: view.balanceDate,
    };
  });

export const nakitAlertScanner = (handle: DatabaseHandle): AlertScanner =>
  companyScanner(handle, {
    id: 'nakit',
    title: 'Nakit uyarı taraması',
    alertsOf(db, companyId, asOf) {
      const data = loadNakitData(
        { db, user: null },
        asOf,
        [companyId],
        addDays(asOf, FORECAST_HORIZON_DAYS.value),
      );
      const last = lastScanDay(db);
      // After a gap, the days since the last scan count as untold. With no earlier scan, or one
      // made today, that is today alone.
      const untold = last && last < asOf ? addDays(last, 1) : asOf;
      return [...dueAlerts(data, untold), ...balanceAlerts(data)];
    },
  });
