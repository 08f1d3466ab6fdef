// Signals that weigh one account against the part of the balance sheet to which it belongs.
import { creditSum } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { lacksBalanceSheet, NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { missing } from '#shared/money/figure.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { formatPercent, formatTRY } from '#shared/text/display.ts';
import { TAX_RISK_DEFS } from '#shared/uyum/tax-risk/definitions.ts';
import { CARRIED_VAT_ACCOUNTS, vatCarriedBy } from '#shared/vergi/kdv/carried.ts';
import { affiliateLoans, highestText, LEDGER_OF_PARTNERS } from '../../kapanis/items/partners.ts';
import { totalsOf } from '../tests/test.ts';
import {
  insufficient,
  itemOf,
  levelByRatio,
  outsideRule,
  ratioFigure,
  sumByPrefix,
  type TaxRiskContext,
  type TaxRiskItem,
} from './item.ts';

/** Before rediscount and provision. */
const GROSS_TRADE_RECEIVABLES = ['120', '121', '126', '127', '128'];

/** What the company lent to its affiliates bears interest as what its partners owe does. */
export function shareholderReceivables(context: TaxRiskContext): TaxRiskItem {
  const own = partnersSignal(context);
  // Affiliate loans are looked up only for company types that the ORTAK_ADATI rule covers. For the
  // others partnersSignal has already answered "out of scope", and that answer goes back
  // unchanged.
  const loans = outsideCapitalRule('ORTAK_ADATI', context.companyType) ? null : affiliateLoans(context);
  if (!loans) return own;
  // True only for a ratio of exactly zero. A missing figure gives undefined, so that item keeps
  // its own message and merely gains the loan text. On zero the low-risk item is replaced by one
  // without a level, since a clean "no receivable" would hide the loans.
  const isNothing = own.figure.value?.isZero();
  return {
    ...(isNothing
      ? insufficient(
          TAX_RISK_DEFS.ORTAKLARDAN_ALACAKLAR,
          `Ortaklardan alacak yok. ${loans.text}`,
          loans.lent.sources,
        )
      : { ...own, message: `${own.message} ${loans.text}` }),
    recommendation: isNothing ? loans.advice : `${own.recommendation} ${loans.advice}`,
  };
}

/**
 * Settles the cases in a strict order: rule not applicable, no debt seen, no usable denominator,
 * interest already booked, and last the level by ratio. Each step relies on the earlier ones
 * having returned.
 */
function partnersSignal({ lines, statement, partnerInterest, companyType }: TaxRiskContext): TaxRiskItem {
  const definition = TAX_RISK_DEFS.ORTAKLARDAN_ALACAKLAR;
  const outside = outsideCapitalRule('ORTAK_ADATI', companyType);
  if (outside) return outsideRule(definition, outside);
  const { drawn: lastDay, highest, owed, due, charged, booked, knowsDays } = partnerInterest;
  // Both must be absent: a partner who owed during the year and repaid has a zero last day but
  // still a highest balance, and goes on to the ratio.
  if (!highest && !lastDay.value.greaterThan(0)) {
    if (owed === 'belirsiz')
      return {
        ...insufficient(
          definition,
          '131/231 hesapları mizanda var, dönem sonunda bakiyesi yok. Ortakların dönem içinde ne kadar süre borçlu kaldığı mizandan anlaşılmaz.',
          lastDay.sources,
        ),
        recommendation: `Adat yönünden sonuç için ${LEDGER_OF_PARTNERS}; sonra analizi yeniden çalıştırın.`,
      };
    // Without balance sheet accounts a zero for partners proves nothing, so this has to come
    // before the low-risk answer below.
    if (lacksBalanceSheet(lines)) return insufficient(definition, NO_BALANCE_SHEET);
    return itemOf(definition, {
      riskLevel: 'DUSUK',
      valueText: 'Ortaklardan alacak kaydı yok (₺0)',
      message:
        '131/231 hesaplarında bakiye bulunmuyor (₺0); adat ve örtülü kazanç dağıtımı yönünden bulgu yok.',
      recommendation:
        'Dönem içinde geçici kullanımlar olduysa dahi dönem sonunda kapatılmış olması olumludur; bu düzeni (₺0 bakiye) koruyun.',
      figure: ratioFigure(ZERO, lastDay.sources),
    });
  }
  // Also who has repaid by the last day owes interest for the days before it.
  const most = highest?.value.greaterThan(lastDay.value) ? highest : null;
  // The larger of the year's peak and the last day is measured. With a peak of 500,000 and a last
  // day of 200,000 the ratio uses 500,000; when both are equal, the last day and its sources are
  // kept.
  const { value } = most ?? lastDay;
  // The sources must belong to the amount chosen: the accounts behind the peak, or those of the
  // last day.
  const sources = most ? most.accounts.map((account) => mizanRef(account, account.balance)) : lastDay.sources;
  const { equity, assets } = totalsOf(statement);
  // Equity is the denominator while it is above zero; otherwise total assets step in, and the name
  // changes with it so the text states which one was used. A debt of 100 with equity of -50 and
  // assets of 400 gives 100 / 400 = 25% of assets.
  const [base, baseName] = equity.greaterThan(0)
    ? [equity, 'özkaynağın']
    : [assets, 'aktifin (özkaynak negatif olduğu için)'];
  // Guards the division below: zero or negative equity together with zero or negative assets
  // leaves nothing to divide by.
  if (!base.greaterThan(0))
    return insufficient(
      definition,
      'Özkaynak ve aktif toplamı pozitif olmadığı için oran hesaplanamadı (2 payda adayı da uygun değil).',
      sources,
    );
  const ratio = value.div(base);
  // Changes only the wording, never the level. It can be true here only because a highest balance
  // exists, as the check for no debt has returned otherwise.
  const isRepaid = !lastDay.value.greaterThan(0);
  const isCharged = booked === 'evet';
  // Booked interest makes the level low whatever the ratio is; the thresholds count only when it
  // isn't booked as 'evet'.
  const riskLevel = isCharged ? 'DUSUK' : levelByRatio(ratio, definition);
  const low = riskLevel === 'DUSUK';
  const [amount, share] = [
    most ? `yıl içinde en çok ${highestText(most)}` : formatTRY(value),
    `${baseName} ${formatPercent(ratio)}'i`,
  ];
  // Null when there is no highest balance or no computed interest; the texts below then leave the
  // amount out.
  const interest = highest && due.value ? formatTRY(due.value) : null;
  // Fixed decimals as strings, two for the amount and six for the ratio: 0.25 becomes "0.250000".
  const detail = { tutar: value.toFixed(2), oran: ratio.toFixed(6) };
  const figure = ratioFigure(ratio, sources);
  if (isCharged)
    return itemOf(definition, {
      riskLevel,
      valueText: `${formatTRY(value)} · ${share}`,
      message: `Ortaklardan alacaklar ${amount} (${share})${isRepaid ? '; dönem sonunda kapanmış' : ''}. Seviye düşük, çünkü ortaklardan ${formatTRY(charged.value)} adat faizi gelir kaydedilmiş${interest ? ` (hesaplanan ${interest})` : ''}.`,
      recommendation: 'Faizin günlük bakiyelerden hesaplandığını ve KDV’li fatura edildiğini belgeleyin.',
      detail,
      figure,
    });
  // Charged interest has returned above, so low means here that the ratio stayed under the ORTA
  // threshold.
  const meaning = low
    ? 'Seviye genel dikkat eşiğinin altında; yine de emsal faiz işletilip işletilmediği kontrol edilmelidir.'
    : 'Bu büyüklük, şirket kaynağının ortaklara kullandırıldığı yönünde adat faizi + KDV eleştirisinin en sık dayanağıdır.';
  // Interest from daily balances is stated as such; interest from the period's trial balances is
  // called approximate. Without an amount the text is empty, which the repaid case below replaces
  // with advice to compute it.
  const dueText = interest
    ? ` ${knowsDays ? 'Günlük bakiyelere' : 'Dönem içindeki mizanlara'} göre emsal faiz ${knowsDays ? '' : 'yaklaşık '}${interest} (KDV hariç).`
    : '';
  const advice = low
    ? `Bakiyeye (${amount}) TCMB avans faiz oranı üzerinden adat hesaplanıp fatura edildiğini belgeleyin.`
    : `Bakiyeyi (${amount}) kapatmayı veya emsal faiz (adat) hesaplayıp KDV'li fatura etmeyi mali müşavirinizle planlayın.`;
  // A repaid debt gets its own recommendation, because advice to close the balance would make no
  // sense when nothing is open on the last day.
  return itemOf(definition, {
    riskLevel,
    valueText: `${formatTRY(value)} · ${share}`,
    message: `Ortaklardan alacaklar ${amount} (${share}). ${meaning}${dueText}`,
    recommendation: isRepaid
      ? `Ortakların borcu ${amount}; dönem sonunda kapanmış olması önceki günlerin faizini kaldırmaz.${dueText || ' Emsal faizi günlük bakiyelerden hesaplayın.'} Faizi KDV’li faturayla yansıtıp 642 hesabına kaydedin.`
      : `${advice}${dueText}`,
    detail,
    figure,
  });
}

export function carriedVat({
  lines,
  statement: { totalAssets },
  earlierCarriedVat,
}: TaxRiskContext): TaxRiskItem {
  const definition = TAX_RISK_DEFS.DEVREDEN_KDV;
  // The amount comes from vatCarriedBy, while the sum over the same account list serves only for
  // its sources; its own value is not used.
  const value = vatCarriedBy(lines);
  const { sources } = sumByPrefix(lines, CARRIED_VAT_ACCOUNTS);
  // Total assets are the only denominator here, with no second candidate as for the partners'
  // debt.
  if (!totalAssets.greaterThan(0))
    return insufficient(
      definition,
      'Aktif toplamı pozitif olmadığı için oran hesaplanamadı (1 payda uygun değil).',
      sources,
    );
  // For example 60 of carried VAT on assets of 400 is 0.15, which levelByRatio compares with the
  // definition's thresholds; reaching a threshold exactly is enough for the higher level.
  const ratio = value.div(totalAssets);
  const riskLevel = levelByRatio(ratio, definition);
  const [amount, percent, low] = [formatTRY(value), formatPercent(ratio), riskLevel === 'DUSUK'];
  // Nobody is sent for a trial balance that is there.
  const earlierCarry = earlierCarriedVat
    ? `Yıl ${formatTRY(earlierCarriedVat)} devreden KDV ile başladı.`
    : 'Süreklilik analizi için önceki 1 dönemin mizanını da yükleyin.';
  // The sentence about the earlier year is added only to the advice above the low level. A Decimal
  // is truthy even at zero, so a year that began with no carried VAT is reported as ₺0, and only
  // null asks for the earlier trial balance.
  return itemOf(definition, {
    riskLevel,
    valueText: `${amount} · aktifin ${percent}'i`,
    message: low
      ? `Devreden KDV ${amount} (aktifin ${percent}'i); genel dikkat eşiğinin altında.`
      : `Devreden KDV ${amount} ile aktifin ${percent}'ine ulaştı; yüksek ve sürekli KDV devri, risk analizinde izlenen kalemlerdendir ve nakit üzerinde ${amount} yük oluşturur.`,
    recommendation: low
      ? `Seviye (${amount}) olağan; indirilecek KDV belgelerinin sağlamlığını dönemsel kontrol etmek yeterli.`
      : 'Devrin kaynağını (yatırım, stok, iade hakkı doğuran işlem) belgeleyin; iade imkânını değerlendirin ve yüksek tutarlı faturaların belge sağlamlığını gözden geçirin. ' +
        earlierCarry,
    figure: ratioFigure(ratio, sources),
  });
}

export function orderAdvances({ lines, statement }: TaxRiskContext): TaxRiskItem {
  const definition = TAX_RISK_DEFS.SIPARIS_AVANSLARI;
  // Advances received are a liability, so the credit side of 340 is summed, unlike the
  // receivables, which use debit sums.
  const { value, sources } = creditSum(lines, ['340']);
  const { shortTerm } = totalsOf(statement);
  // The share is taken of short-term liabilities, which have to be positive for the division
  // below.
  if (!shortTerm.greaterThan(0))
    return insufficient(
      definition,
      'KVYK toplamı pozitif olmadığı için oran hesaplanamadı (1 payda uygun değil).',
      sources,
    );
  // Advances of 50 within short-term liabilities of 200 give 0.25.
  const ratio = value.div(shortTerm);
  const riskLevel = levelByRatio(ratio, definition);
  const [amount, percent, low] = [formatTRY(value), formatPercent(ratio), riskLevel === 'DUSUK'];
  return itemOf(definition, {
    riskLevel,
    valueText: `${amount} · KVYK'nin ${percent}'i`,
    message: low
      ? `Alınan sipariş avansları ${amount} (KVYK'nin ${percent}'i); olağan düzeyde.`
      : `Alınan avanslar ${amount} ile KVYK'nin ${percent}'ine ulaştı; uzun süre kapanmayan avanslar hasılat erteleme sorusu doğurabilir.`,
    recommendation: low
      ? `Avans bakiyelerinin (${amount}) teslimle eşleşme süresini izlemeye devam edin.`
      : `Avansların (${amount}) yaşlandırmasını çıkarın; teslimi yapılmış işlere ait avansların gelir kaydını kontrol edin.`,
    figure: ratioFigure(ratio, sources),
  });
}

/** What VUK 323 asks for before a claim counts as doubtful. */
const proofOfDoubt = (smallClaim: Decimal | null): string =>
  `dava veya icra; ${smallClaim ? `${formatTRY(smallClaim)} tutarını` : 'kanuni sınırı'} aşmayan alacakta protesto ya da birden fazla yazılı istem de yeterlidir`;

export function doubtfulReceivables({ lines, params }: TaxRiskContext): TaxRiskItem {
  // Without the small-claim parameter the text speaks of the legal limit in words instead of an
  // amount; the level doesn't depend on it.
  const proof = proofOfDoubt(params.supheliAlacakSiniri);
  const definition = TAX_RISK_DEFS.SUPHELI_ALACAKLAR;
  const doubtful = sumByPrefix(lines, ['128']);
  // Account 128 is part of the gross sum too, so the ratio is a share of the whole: 30 in 128 and
  // 170 in 120 give 30 / 200 = 15%.
  const gross = sumByPrefix(lines, GROSS_TRADE_RECEIVABLES);
  if (!gross.value.greaterThan(0))
    return insufficient(
      definition,
      'Brüt ticari alacak bakiyesi pozitif olmadığı için oran hesaplanamadı (1 payda uygun değil).',
    );
  // Provisions stand on the credit side of 129 and are kept out of the gross sum, so they never
  // shrink the denominator.
  const provided = creditSum(lines, ['129']).value;
  // Both must be zero. A provision without any doubtful receivable goes on below and is shown with
  // its amount.
  if (doubtful.value.isZero() && provided.isZero())
    return itemOf(definition, {
      riskLevel: 'DUSUK',
      valueText: 'Şüpheli ticari alacak yok',
      message: 'Mizanda şüpheli ticari alacak (128) yok.',
      recommendation:
        'Vadesi geçen alacakları izleyin; dava, icra veya protesto aşamasına gelenleri 128 hesabına aktarın.',
      figure: ratioFigure(ZERO, gross.sources),
    });
  const ratio = doubtful.value.div(gross.value);
  const riskLevel = levelByRatio(ratio, definition);
  const [amount, percent, provision] = [formatTRY(doubtful.value), formatPercent(ratio), formatTRY(provided)];
  // An equal provision counts as full cover. With 30 doubtful and 20 provided it is short, and the
  // recommendation names the missing 10.
  const short = doubtful.value.greaterThan(provided);
  const cover = short
    ? `; ancak ayrılan karşılık ${provision} ile şüpheli tutarın altında.`
    : ' ve tamamına karşılık ayrılmış.';
  // The 128 accounts occur in both sums, so they are filtered out of the gross sources and each is
  // cited once. The cover text appears only at the low level; above it the message asks for proof
  // of the provisions instead.
  return itemOf(definition, {
    riskLevel,
    valueText: `${amount} şüpheli · brüt alacağın ${percent}'i (karşılık ${provision})`,
    message:
      riskLevel === 'DUSUK'
        ? `Şüpheli ticari alacaklar ${amount} (brüt alacağın ${percent}'i)${cover}`
        : `Şüpheli alacaklar ${amount} ile brüt alacağın ${percent}'ine ulaştı; karşılıkların (${provision}) VUK 323 şartlarını (${proof}) taşıdığı belgelenmelidir.`,
    recommendation: short
      ? `Karşılık ${formatTRY(doubtful.value.minus(provided))} eksik görünüyor; VUK 323 şartı (${proof}) sağlanan alacaklar için karşılık ayırın, sağlanmayanlar için karşılığın dayanağını hazırlayın.`
      : `Karşılık dosyalarını (${provision}) beyan dosyasına hazır edin: ${proof}.`,
    figure: ratioFigure(ratio, [
      ...doubtful.sources,
      ...gross.sources.filter(({ id }) => !id.startsWith('128')),
    ]),
  });
}

/** A trial balance alone can't be reconciled; the item stays on the checklist. */
export function bankReconciliation({ lines }: TaxRiskContext): TaxRiskItem {
  if (lacksBalanceSheet(lines)) return insufficient(TAX_RISK_DEFS.BANKA_MUTABAKATI, NO_BALANCE_SHEET);
  const { value, sources } = sumByPrefix(lines, ['102']);
  const banks = formatTRY(value);
  // The balance is known, yet the level stays VERI_YOK, from which itemOf derives the status
  // INSUFFICIENT_DATA. The figure has no value but keeps the 102 accounts as sources.
  return itemOf(TAX_RISK_DEFS.BANKA_MUTABAKATI, {
    riskLevel: 'VERI_YOK',
    valueText: `Kayıtlı banka bakiyesi ${banks} — ekstre verisi yok`,
    message: `Sistem, banka ekstresi olmadan 102 bakiyelerinin (${banks}) fiili hesaplarla uyumunu DOĞRULAYAMAZ; bu satır otomatik kontrol değil, kontrol listesi maddesidir.`,
    recommendation: `Dönem sonu banka mutabakat mektuplarını alın ve kayıtlı ${banks} bakiyeyle karşılaştırın; fark varsa düzeltme kaydı yapın.`,
    figure: missing('Banka ekstresi verisi olmadan mutabakat yapılamaz.', sources, ['banka ekstresi']),
  });
}
