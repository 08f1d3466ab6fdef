/*
 * Turns gaps and contradictions in loan records into a list of issues for the reader. `dataIssues`
 * narrows products and limits to the active ones in scope, then looks up each product's plan size
 * and instalments by its id. Missing product data, instalment amounts that contradict each other
 * and overrun limits are each judged by a helper of their own. Each issue carries a code, which is
 * also the key to its title in the table below, and the source record it came from.
 */
import type { Labeler } from '../../banka/kredi/labeler.ts';
import {
  installmentSource,
  isInstallmentProduct,
  productLabel,
  productPrincipal,
  productSource,
  validDate,
} from '../../banka/kredi/product.ts';
import {
  findProductType,
  isSeparatePaymentProduct,
  OVERDRAFT_PRODUCT_TYPE,
} from '../../banka/kredi/product-types.ts';
import type { EngineInstallment, EngineLimit, EngineProduct } from '../../banka/kredi/records.ts';
import { scopedProducts } from '../../banka/kredi/scope.ts';
import { findeksBalances, overrunsOf } from '../../banka/limit/findeks.ts';
import { FINANCING_ISSUE_TITLES } from '../../banka/maliyet/financing-cost.ts';
import { type Issue, type IssueSeverity, issue } from '../../money/issue.ts';
import { sumMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { inCashScope } from '../daily/scope.ts';

/**
 * The keys are plain strings, so the compiler doesn't notice a code without a title. Some codes
 * are put together elsewhere: `mergePromises` joins `tahsilat_sozu_` to a link state such as
 * `kalem_kapali`, so renaming that state must change the key here too. A key written below the
 * spread wins over the same one inside it.
 */
export const DATA_ISSUE_TITLES: Readonly<Record<string, string>> = {
  ...FINANCING_ISSUE_TITLES,
  vade_eksik: 'Vade girilmemiş',
  tutar_eksik: 'Tutar girilmemiş',
  plan_eksik: 'Taksit planı girilmemiş',
  taksit_dagilimi_gecersiz: 'Taksitin parçaları tutarını aşıyor',
  odenen_toplami_asiyor: 'Ödenen, taksit tutarını aşıyor',
  odenen_uyusmuyor: 'Ödenen tutar ödeme kayıtlarıyla uyuşmuyor',
  risk_limiti_asiyor: 'Risk limiti aşıyor',
  bloke_toplami_asiyor: 'Bloke, toplam bakiyeyi aşıyor',
  bakiye_eski: 'Bakiye güncel değil',
  hesap_bakiyesi_yok: 'Hesabın bakiyesi girilmemiş',
  ekstre_uygulanmadi: 'Eşleşen banka hareketi kayda işlenmemiş',
  hareket_gunu_belirsiz: 'Paranın hareket ettiği gün belirsiz',
  bakiye_iki_kez: 'Bakiye iki kez sayılıyor olabilir',
  eksi_bakiye_iki_kez: 'Eksi bakiye iki kez sayılıyor olabilir',
  urun_iki_kez: 'Kredi iki kez girilmiş olabilir',
  odeme_kredi_olasi_cift: 'Kredi ödemesi iki kez sayılıyor olabilir',
  kalem_iki_kez: 'Tahsilat ya da ödeme iki kez girilmiş olabilir',
  kredi_odemesi_yok: 'Kapatılan kredinin ödemesi yazılmamış',
  kredi_parasi_bakiyede_yok: 'Kredinin parası son bakiyede yok',
  cek_iki_kez: 'Çek ya da senet iki kez girilmiş olabilir',
  para_yolda: 'Hesaplar arası aktarım bakiyede olmayabilir',
  kur_eksik: 'Kur eksik',
  police_bitti: 'Poliçe bitti',
  cek_karsiliksiz: 'Çek karşılıksız',
  tahsilat_sozu_kalem_kapali: 'Sözün bağlı olduğu kalem kapanmış',
  tahsilat_sozu_cek_kalemi: 'Söz bir çek kalemine bağlı',
  tahsilat_sozu_olasi_cift: 'Tahsilat iki kez sayılıyor olabilir',
  tahsilat_cek_olasi_cift: 'Tahsilat çekiyle birlikte iki kez sayılıyor olabilir',
  odeme_cek_olasi_cift: 'Ödeme çeki ya da senediyle birlikte iki kez sayılıyor olabilir',
};

/**
 * `null` means no valid payment at all, which isn't the same as a sum of zero: only with `null`
 * may an instalment that is paid in full go without records.
 */
type CheckedInstallment = EngineInstallment & { bookedMinor: bigint | null };

interface IssueInput {
  products: readonly EngineProduct[];
  /**
   * By product id. It is kept apart from `installments`, which may hold only some of a plan; a
   * product that isn't in it counts as having no plan.
   */
  planSizes: ReadonlyMap<string, number>;
  /** Those that are to be checked, each with the sum of its valid payments, if it has any. */
  installments: readonly CheckedInstallment[];
  limits: readonly EngineLimit[];
  companyId?: string;
  labeler: Labeler;
}

function productIssues(product: EngineProduct, planSize: number, labeler: Labeler): Issue[] {
  const { id, companyId, bankId } = product;
  // An unknown product type gives `undefined` here and so isn't an overdraft.
  const isOverdraft = findProductType(product.productType)?.name === OVERDRAFT_PRODUCT_TYPE.value;
  // No payment is expected of these, so no forecast suffers from their gaps.
  const severity = isSeparatePaymentProduct(product) || isOverdraft ? 'bilgi' : 'uyari';
  const lacks = (code: string, what: string) =>
    issue(code, severity, `${productLabel(product, labeler)}: ${what}`, {
      subjectId: id,
      companyId,
      bankId,
      sources: [productSource(product, labeler)],
    });
  // A product with instalments is asked for its plan alone: a missing maturity or principal isn't
  // reported for it.
  if (isInstallmentProduct(product))
    return planSize ? [] : [lacks('plan_eksik', 'taksit planı girilmemiş; ödemeleri bilinmiyor.')];
  // Both gaps can be reported for one product. A principal of zero counts as missing, just as an
  // empty one does.
  return [
    ...(validDate(product.maturityDate)
      ? []
      : [lacks('vade_eksik', 'vade girilmemiş; ürün takvimde ve tahminlerde yer almıyor.')]),
    ...(productPrincipal(product).value
      ? []
      : [lacks('tutar_eksik', 'güncel risk ve kullanılan tutar girilmemiş; kalan ödeme bilinmiyor.')]),
  ];
}

/**
 * Gives bare codes and texts, since the caller knows the product and adds the label, ids and
 * source. The checks don't exclude each other, so one instalment can have several faults.
 */
function installmentFaults(
  installment: CheckedInstallment,
  currency: string,
): [code: string, IssueSeverity, text: string][] {
  const {
    bookedMinor: booked,
    totalMinor,
    paidMinor,
    principalMinor,
    interestMinor,
    commissionMinor,
    otherMinor,
  } = installment;
  const money = (minor: bigint) => formatMoneyMinor(minor, currency);
  const parts = sumMinor([principalMinor, interestMinor, commissionMinor, otherMinor]);
  const faults: ReturnType<typeof installmentFaults> = [];
  // Only an excess is a fault: parts of 1,100 in an instalment of 1,000 are reported, parts of 950
  // are not, as a breakdown may be incomplete.
  if (parts > totalMinor)
    faults.push([
      'taksit_dagilimi_gecersiz',
      'hata',
      `anapara, faiz, komisyon ve diğer toplamı (${money(parts)}) taksit tutarını (${money(totalMinor)}) aşıyor.`,
    ]);
  if (paidMinor > totalMinor)
    faults.push([
      'odenen_toplami_asiyor',
      'hata',
      `ödenen ${money(paidMinor)}, taksit tutarını (${money(totalMinor)}) aşıyor.`,
    ]);
  // A plan may be entered with its first instalments already paid in full: those have no payment records.
  const enteredAsPaid = booked === null && paidMinor === totalMinor;
  // With a total of 1,000 and no records, 1,000 paid passes, but 400 paid is reported against a
  // sum of 0. With records of 600, even 1,000 paid is reported, because the exception holds only
  // where there are none.
  if ((booked ?? 0n) !== paidMinor && !enteredAsPaid)
    faults.push([
      'odenen_uyusmuyor',
      'uyari',
      `ödenen ${money(paidMinor)} görünüyor; geçerli ödeme kayıtlarının toplamı ${money(booked ?? 0n)}.`,
    ]);
  return faults;
}

function limitIssues(limit: EngineLimit, labeler: Labeler): Issue[] {
  const { id, companyId, bankId, currency } = limit;
  const label = `${labeler.bank(bankId)} · ${currency} limiti`;
  const pairs = [
    ['grup', limit.groupLimitMinor, limit.groupRiskMinor],
    ['toplam', limit.totalLimitMinor, limit.totalRiskMinor],
    ['nakit', limit.cashLimitMinor, limit.cashRiskMinor],
    ['gayrinakdi', limit.noncashLimitMinor, limit.noncashRiskMinor],
  ] as const;
  // A pair is compared only if both amounts are known; a risk equal to its limit passes.
  const exceeded = pairs.flatMap(([name, most, risk]) =>
    most !== null && risk !== null && risk > most
      ? `${name} risk (${formatMoneyMinor(risk, currency)}) limiti (${formatMoneyMinor(most, currency)}) aşıyor.`
      : [],
  );
  // A report doesn't know what was drawn after it.
  const since = findeksBalances([limit], companyId, currency).banks.flatMap((bank) =>
    overrunsOf(bank, currency),
  );
  // Overruns worked out from later drawings are told only if the limit's own figures show none, so
  // that one overrun isn't told twice. Several issues of one limit share their code and subject,
  // so these two don't identify an issue.
  return (exceeded.length ? exceeded : since).map((text) =>
    issue('risk_limiti_asiyor', 'uyari', `${label}: ${text}`, {
      subjectId: id,
      companyId,
      bankId,
      sources: [src('kayit', id, label, { table: 'bank_limits' })],
    }),
  );
}

/** What is lacking or doesn't add up in the active products, their plans and payments, and the limits. */
export function dataIssues(input: IssueInput): Issue[] {
  const { labeler } = input;
  // Instalments are reached only through their product below, so those of a product that is
  // inactive or out of scope are passed over.
  const plans = Map.groupBy(input.installments, ({ productId }) => productId);
  const active = scopedProducts(input).filter(({ status }) => status === 'aktif');
  const ofProducts = active.flatMap((product) => {
    const { companyId, bankId, currency } = product;
    const planSize = input.planSizes.get(product.id) ?? 0;
    const ofInstallments = (plans.get(product.id) ?? []).flatMap((installment) =>
      installmentFaults(installment, currency).map(([code, severity, text]) => {
        const source = installmentSource(product, installment, planSize, labeler);
        // The subject is the instalment, not its product, whereas `productIssues` names the
        // product.
        return issue(code, severity, `${source.label}: ${text}`, {
          subjectId: installment.id,
          companyId,
          bankId,
          sources: [source],
        });
      }),
    );
    return [...productIssues(product, planSize, labeler), ...ofInstallments];
  });
  // Limits don't pass through `scopedProducts`, so status and company are checked here.
  const limits = input.limits.filter(
    (limit) => limit.status === 'aktif' && inCashScope({ companyId: input.companyId }, limit),
  );
  return [...ofProducts, ...limits.flatMap((limit) => limitIssues(limit, labeler))];
}
