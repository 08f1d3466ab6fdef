/*
 * Turns a movement matched with a record into the action offered to the user. openRest works out
 * what stays unpaid; suggestionFor takes such a rest as restMinor and picks the action, its title
 * and the reason that blocks it. balanceSuggestion does the same for a statement's closing
 * balance. Both pass their obstacle through offered, where null means enabled. Nothing is stored
 * here, and movements are compared by absolute amount.
 */
import { heldByRisk } from '../../../banka/kredi/remaining.ts';
import { formatMoneyMinor } from '../../../text/display.ts';
import { settlesEstimate } from '../estimate.ts';
import { mostInterestOf } from '../repayment.ts';
import { type AppliedAction, type CandidateKind, recordsPayment } from '../vocabulary.ts';
import type { ReconcileCandidate } from './candidates.ts';
import type { Movement } from './match.ts';

/**
 * Typed over CandidateKind, so a new kind doesn't compile until it has an action here.
 */
const ACTIONS: Readonly<Record<CandidateKind, { action: AppliedAction; title: string }>> = {
  taksit: { action: 'taksit_odendi', title: 'Taksit ödemesini kaydet' },
  urun: { action: 'urun_odendi', title: 'Ürün ödemesini kaydet' },
  cek_alinan: { action: 'cek_tahsil_edildi', title: 'Çeki tahsil edildi say' },
  cek_yazilan: { action: 'cek_odendi', title: 'Çeki ödendi say' },
  borc_senedi: { action: 'senet_odendi', title: 'Senedi ödendi say' },
  alacak_senedi: { action: 'senet_tahsil_edildi', title: 'Senedi tahsil edildi say' },
  tahsilat: { action: 'tahsilat_gerceklesti', title: 'Tahsilatı gerçekleşti say' },
  tahsilat_sozu: { action: 'soz_tahsil_edildi', title: 'Sözü tahsil edildi say' },
  odeme: { action: 'odeme_gerceklesti', title: 'Ödemeyi gerçekleşti say' },
};

/** A kuruş less is a rounding. */
const ROUNDING_MINOR = 1;

/**
 * What a movement leaves open of an expected amount. What the bank kept of a card payment was paid, too, and so was what had
 * been advanced on wages.
 */
export function openRest(
  { txDate, amountMinor }: Pick<Movement, 'txDate' | 'amountMinor'>,
  expected: ReconcileCandidate,
  isPaidByCard: boolean,
  advancedMinor: () => number,
): number {
  // Paying the first asked sum closes the record even if it is below amountMinor; without one,
  // Infinity keeps this from applying.
  if (Math.abs(amountMinor) >= (expected.askedMinor?.[0] ?? Infinity)) return 0;
  const rest = expected.amountMinor - Math.abs(amountMinor);
  const mayBePart =
    expected.table === 'cashflow_items' || (isOwnPaper(expected) && txDate >= expected.dueDate);
  if (!mayBePart || isPaidByCard || rest <= ROUNDING_MINOR) return 0;
  // Called only past the returns above, so the advance isn't worked out needlessly. Of 100000
  // expected with 70000 paid and 20000 advanced, 10000 is left.
  const left = rest - advancedMinor();
  // The second argument is payment plus advance, 90000 in that example.
  const wasEstimated = !expected.askedMinor && settlesEstimate(expected, expected.amountMinor - left);
  return left > ROUNDING_MINOR && !wasEstimated ? left : 0;
}

/** What is less than its amount pays a part of it once it is due; of a customer's the bank may have kept its costs. */
const isOwnPaper = ({ kind }: ReconcileCandidate): boolean =>
  kind === 'cek_yazilan' || kind === 'borc_senedi';
const isPaper = ({ table }: ReconcileCandidate) => table === 'cheques' || table === 'promissory_notes';

const offered = (disabledReason: string | null) => ({ enabled: !disabledReason, disabledReason });

/** What follows for a record from the movement that it is matched with. */
export function suggestionFor(
  { txDate, amountMinor }: Movement,
  record: ReconcileCandidate,
  today: string,
  restMinor: number,
) {
  // The spread copies the shared entry; the title is changed below and must not alter ACTIONS.
  const suggestion = { ...ACTIONS[record.kind], restMinor };
  // Negative when less was paid, which neither changes the title nor blocks.
  const overMinor = recordsPayment(suggestion.action) ? Math.abs(amountMinor) - record.amountMinor : 0;
  if (restMinor) suggestion.title = 'Kısmen gerçekleşti say';
  else if (overMinor > 0) suggestion.title += ' (fazlası faiz ve masraf)';
  // The first obstacle that applies is the one shown, so the order decides the message.
  const obstacle = () => {
    if (txDate > today)
      return 'Hareketin tarihi bugünden sonra; ileri tarihli hareket için öneri uygulanamaz.';
    const held =
      record.risk && heldByRisk(record.risk, { paidDate: txDate, amountMinor: Math.abs(amountMinor) });
    if (held) return held;
    if (!amountMinor) return 'Tutarı sıfır olan hareket bir kaydı kapatmaz.';
    // A short payment without a rest would close the paper in full: 99500 on 100000 is blocked,
    // 99999 passes as rounding.
    if (!restMinor && isPaper(record) && record.amountMinor - Math.abs(amountMinor) > ROUNDING_MINOR)
      return `Hareketin tutarı, kaydın ${formatMoneyMinor(record.amountMinor, record.currency)} tutarından az. Kalanı masraf olarak kesildiyse kaydın durumunu kendi ekranından değiştirin.`;
    // The limit is a share of the amount: at 0.1, a record of 100000 bears up to 10000 more.
    if (overMinor > record.amountMinor * mostInterestOf(record.borrowedOn, txDate))
      return `Hareketin tutarı, kaydın kalan ${formatMoneyMinor(record.amountMinor, record.currency)} tutarını aşıyor. Kaydı düzeltin ya da ödemeyi Günlük Finans ekranından girin.`;
    return null;
  };
  return { ...suggestion, ...offered(obstacle()) };
}

/** Whether a statement's closing balance may become the account's balance of that day. */
export function balanceSuggestion(closingMinor: number | null, closingDate: string | null, today: string) {
  const obstacle = () => {
    // Compared with null because a closing balance of zero is valid.
    if (closingMinor === null || !closingDate)
      return 'Bu ekstrede kapanış bakiyesi yok (bakiye sütunu veya MT940 kapanış satırı bulunamadı). Bakiyeyi Bakiye ve Bloke ekranından elle girin.';
    // Dates compare as text, which needs year-first ISO form; today itself is allowed.
    return closingDate > today
      ? 'Ekstrenin kapanış tarihi bugünden sonra; gerçekleşmemiş bakiye girilemez.'
      : null;
  };
  return {
    title: 'Günlük bakiyeyi ekstre kapanışıyla güncelle',
    description:
      'Hesabın toplam bakiyesi ekstrenin kapanış bakiyesiyle, ekstre kaynaklı (salt okunur) bir bakiye kaydı olarak girilir. Bloke tutarı ekstrede bulunmaz; önceki kayıttaki bloke korunur, değiştirebilirsiniz.',
    ...offered(obstacle()),
  };
}
