// The four questions that a finance officer asks of the bank position, each with its answer and next step.
import type { BankCfoCard } from '../../contracts/banka/risk.ts';
import { sumTry } from '../../kur/lira-value.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { combineRatio, combineSum } from '../../money/combine.ts';
import { ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { formatDateTR } from '../../text/dates.ts';
import { toCappedFigureDto } from '../../wire/figure-dto.ts';
import { LIMIT_USAGE_BREACH_RATIO, LIMIT_USAGE_WARN_RATIO, type UsageBand } from '../limit/thresholds.ts';
import { NO_PRODUCTS, type RiskAnalysis, type RiskAnalysisInput } from './analysis.ts';
import { productRiskTotals } from './current-risk.ts';

type Advice = Pick<BankCfoCard, 'comment' | 'action'>;

/**
 * Leaves the `currency` key out altogether when none is given.
 */
const extra = (label: string, value: Figure, currency?: string) => ({
  label,
  figure: toCappedFigureDto(value),
  ...(currency && { currency }),
});

/**
 * Keyed by each usage band plus 'unknown', so a band added to the thresholds won't compile until
 * it has its advice here.
 */
const FLEXIBILITY: Readonly<Record<UsageBand | 'unknown', Advice>> = {
  unknown: {
    comment:
      'Limit veya risk bilgisi eksik olduğu için finansman esnekliği hesaplanamadı. Eksik bankalar sorun listesinde belirtilir.',
    action: 'Limit ve Findeks ekranından eksik banka kayıtlarını tamamlayın.',
  },
  asim: {
    comment:
      'Kayıtlı risk, kayıtlı limiti doldurmuş veya aşmış görünüyor; yeni finansman için boş limit kalmamış olabilir.',
    action: 'Limit artışı veya yeni banka için Banka Süreçleri ekranında bir süreç başlatın.',
  },
  uyari: {
    comment: 'Kullanım oranı uyarı eşiğine ulaşmış; kullanılabilir limit daralıyor.',
    action: 'Yaklaşan vadeleri ve yenileme tarihlerini inceleyip limit talebini erkenden planlayın.',
  },
  normal: {
    comment: 'Kullanım oranı uyarı eşiğinin altında; kullanılabilir limit mevcut.',
    action: 'Limit kullanımını ve Findeks verisinin güncelliğini düzenli izleyin.',
  },
};

/**
 * The advice follows the usage band. Where there is none, a negative free limit still counts as
 * exceeded: with a limit of 0 and a risk of 50, the ratio can't be formed but −50 is available, so
 * 'asim' is chosen. Otherwise the answer is 'unknown'.
 */
export function flexibilityCard({ findeks }: RiskAnalysis): BankCfoCard {
  // Banks may share a report date, so duplicates go first. The raw dates are sorted before they
  // are formatted, as their written form need not sort by time.
  const dates = [...new Set(findeks.banks.flatMap((bank) => bank.reportDates))].sort().map(formatDateTR);
  return {
    code: 'finansman_esnekligi',
    title: 'Finansman esnekliği',
    figure: toCappedFigureDto(findeks.available),
    extras: [
      extra('Kayıtlı limit', findeks.limit),
      extra('Kayıtlı risk (Findeks)', findeks.risk),
      extra('Limit kullanım oranı', findeks.usage),
    ],
    // A limit that was taken back has no ratio, but what is still owed exceeds it.
    ...FLEXIBILITY[findeks.band ?? (findeks.available.value?.isNegative() ? 'asim' : 'unknown')],
    basis: [
      `Uyarı eşiği: ${LIMIT_USAGE_WARN_RATIO.basis}`,
      `Aşım eşiği: ${LIMIT_USAGE_BREACH_RATIO.basis}`,
      dates.length
        ? `Kullanılan rapor tarihleri: ${dates.join(', ')}.`
        : 'Bu para biriminde limit raporu yok.',
    ],
  };
}

export function dependencyCard({ concentration }: RiskAnalysis): BankCfoCard {
  // Compares with null because a share of zero is an answer too; product risk steps in only where
  // the Findeks share is unknown.
  const reported = concentration.findeks.topShare.value !== null;
  // The share and the list of banks are taken from the same side, so the extras explain the
  // headline. Mixing them would show banks whose shares don't belong to it, and the basis text
  // below names the side by the same flag.
  const { top, topShare } = reported ? concentration.findeks : concentration.product;
  return {
    code: 'banka_bagimliligi',
    title: 'Banka bağımlılığı',
    figure: toCappedFigureDto(topShare),
    extras: top.map((bank) => extra(bank.name, bank.share)),
    comment: topShare.value
      ? 'Riskin ilk üç bankada toplanma payı gösterilir; payın yüksekliği bankalarla pazarlık gücünü ve yeniden finansman seçeneklerini etkiler.'
      : 'Banka bazında risk bilgisi eksik olduğu için yoğunlaşma hesaplanamadı.',
    action:
      'Yeni finansman ihtiyacında payı düşük bankalarla görüşme planlayın ve banka dağılımını düzenli izleyin.',
    basis: [
      reported
        ? 'Pay, Findeks riski üzerinden hesaplanmıştır; ürün riski ayrıca izlenir.'
        : 'Findeks riski bilinmediği için pay ürün riski üzerinden hesaplanmıştır.',
      'İlk üç banka kuralı: Banka Risk Analizi ekranının yoğunlaşma göstergesi.',
    ],
  };
}

/**
 * The order is the priority: overdue items come before anything else, then the lack of products,
 * then the general advice.
 */
function serviceAdvice({ note }: Figure, overdueCount: number): Advice {
  if (overdueCount)
    return {
      comment: 'Vadesi geçmiş ödenmemiş kalemler görünüyor; tutarlar banka ekstresiyle kontrol edilmelidir.',
      action:
        'Vadesi geçmiş kalemleri Ürün Bazlı Riskler ekranında inceleyin ve ödeme kayıtlarını güncelleyin.',
    };
  // Matches the note by its full text, so `analyzeBankRisk` and this card must go on using the
  // same constant.
  if (note === NO_PRODUCTS)
    return { comment: note, action: 'Krediniz varsa Ürün Bazlı Riskler ekranından ürünleri girin.' };
  return {
    comment:
      'Taksit ödemesi ile taksitsiz ürünlerin vadeye gelen riski ayrı gösterilir; ikisi toplanıp tek borç olarak okunmamalıdır.',
    action: 'Yaklaşan vadeleri nakit planıyla birlikte değerlendirin.',
  };
}

/**
 * Instalments are the headline and products stand beside them, not added in: the plan amounts
 * include interest, while a product's line is the remaining risk. The 30 days in the title are
 * plain text and must be changed together with `NEAR_DAYS` in the analysis.
 */
export const serviceCard = ({ near, overdue }: RiskAnalysis): BankCfoCard => ({
  code: 'borc_servisi',
  title: 'Borç servisi (önümüzdeki 30 gün)',
  figure: toCappedFigureDto(near.installments),
  extras: [
    extra('Vadeye gelen ürün riski (taksitsiz)', near.products),
    extra('Vadesi geçmiş taksit', overdue.installments),
    extra('Vadesi geçmiş ürün bakiyesi (taksitsiz)', overdue.products),
  ],
  ...serviceAdvice(near.installments, overdue.count),
  basis: [
    'Taksit ödemesi faiz dahil plan tutarıdır; ürün vadesi kalan riski gösterir.',
    'Bu kart ödeme gerçekleşmesini göstermez; ödeme kayıtları nakit modülündedir.',
  ],
});

/**
 * Each outcome of `foreignCard` goes through here, so the title and the basis stay the same
 * whether or not a share could be calculated.
 */
const foreign = (share: Figure, advice: Advice, extras: BankCfoCard['extras'] = []): BankCfoCard => ({
  code: 'doviz',
  title: 'Döviz',
  figure: toCappedFigureDto(share),
  extras,
  ...advice,
  basis: [
    'Her para birimi kendi tutarıyla ayrı gösterilir; TL karşılığı yalnız kur tablosundaki kurla hesaplanır.',
    'Kur: önceki iş gününün TCMB döviz satış kuru; kur yoksa pay hesaplanmaz.',
  ],
});

/** Covers every currency, whichever the analysis is in. */
export function foreignCard(input: RiskAnalysisInput, rateTable: readonly RateTableRow[]): BankCfoCard {
  // The input serves as the options: its payments, labeler and company are used, while its
  // `currency` isn't read, which is why the totals cover all currencies.
  const totals = productRiskTotals(input.products, input.asOf, input);
  if (!totals.length)
    return foreign(
      missing('Ürün riski kaydı olmadığı için döviz payı hesaplanamadı.', [], ['Ürün riski'], 'yuzde'),
      {
        comment: 'Ürün riski kaydı olmadığı için dövizli risk payı hesaplanamadı.',
        action: 'Ürün Bazlı Riskler ekranından ürünleri girin.',
      },
    );
  const others = totals.filter(({ currency }) => currency !== 'TRY');
  // Lira products alone give a known share of zero, without a look at the rate table. That differs
  // from the case above, where no product risk exists and the share is missing.
  if (!others.length)
    return foreign(figure(ZERO, [], { unit: 'yuzde', note: 'Dövizli ürün riski kaydı yok.' }), {
      comment: 'Kayıtlı ürün riskinin tamamı TL’dir; kur hareketinden doğan doğrudan bir risk görünmüyor.',
      action: 'Dövizli ürün eklendiğinde bu kart payı kur tablosuyla hesaplar.',
    });

  // Splits a total that is known in part into its amount and a marker of zero that names the gap.
  // A USD total of 100 with status 'kismi' becomes USD 100 and USD 0 marked "USD ürün riski";
  // without the marker the share would look complete. The marker carries no sources there, because
  // the first item already has them.
  const items = others.flatMap(({ currency, total: { value, status, sources } }) => [
    { currency, amount: value ?? ZERO, sources, estimated: status === 'tahmini' },
    ...(!value || status === 'kismi'
      ? [{ currency, amount: ZERO, sources: value ? [] : sources, unknown: `${currency} ürün riski` }]
      : []),
  ]);
  const inLira = sumTry(items, rateTable, input.asOf);
  // Holds one total at most, as the totals have one entry for each currency.
  const lira = totals.filter(({ currency }) => currency === 'TRY').map(({ total }) => total);
  // The foreign part is also in the whole, so the share can be read as a part of it: 300 TL of
  // lira risk and foreign risk worth 100 TL give 100 / 400, a quarter.
  const whole = combineSum([...lira, inLira], 'para', 'Toplam ürün riski (TL karşılığı)');
  // The sources are those of the whole, so that the lira products behind the denominator are
  // listed too. The advice depends on the converted sum: without a value it says that the rate is
  // awaited, and the extras still show each currency in its own amount.
  return foreign(
    { ...combineRatio(inLira, whole, 'yuzde', 'Dövizli ürün payı'), sources: whole.sources },
    inLira.value
      ? {
          comment:
            'Dövizli ürün riskinin toplam içindeki payı gösterilir; pay arttıkça kur hareketi borç yükünü daha fazla etkiler.',
          action: 'Dövizli ürünlerin vadelerini döviz gelirleriyle birlikte izleyin.',
        }
      : {
          comment:
            'Kur tablosunda gerekli kur olmadığı için dövizli riskin TL karşılığı ve payı hesaplanamadı; kur bekleniyor.',
          action: 'Kur bilgisi geldiğinde bu kart kendiliğinden hesaplanır.',
        },
    [
      extra('Dövizli ürün riskinin TL karşılığı', inLira, 'TRY'),
      ...others.map(({ currency, total }) => extra(`${currency} ürün riski`, total, currency)),
    ],
  );
}
