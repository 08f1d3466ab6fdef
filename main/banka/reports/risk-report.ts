/*
 * Reports limit usage, its comparison with product risk, the CFO cards and record problems for one
 * currency. The content function runs computeBankRiskAnalysis once and passes the result to
 * helpers that turn it into tables, key-value sections and assessment texts. The usage assessments
 * appear both as a comment section and as findings, so issues that repeat them are held back from
 * the findings. Suggested steps are taken from the actions of selected cards.
 */
import { CROSS_CHECK_LABELS, USAGE_BAND_LABELS } from '#shared/banka/limit/thresholds.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { BankCfoCard, BankRiskAnalysis, BankUsage } from '#shared/contracts/banka/risk.ts';
import { BANK_RISK_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportItem, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { formatMoney, formatPercent } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { computeBankRiskAnalysis } from '../risk/service.ts';
import {
  CURRENCY_PARAM,
  commentSection,
  createBankReport,
  type Finding,
  warningSection,
} from './bank-report.ts';

/**
 * The unit of the figure decides the display: 'yuzde' is shown as a percentage, and anything else
 * counts as money in the given currency.
 */
export const figureItem = (label: string, figure: FigureDto, currency: string): ReportItem => ({
  label,
  value: figureCell(figure, currency),
  type: figure.unit === 'yuzde' ? 'yuzde' : 'para',
});

/**
 * Each card becomes two sections, so that the figures stay apart from the commentary, which
 * carries the 'yorum' tag. An extra figure may have its own currency and otherwise takes the
 * card's. The basis row is left out when there are no basis texts.
 */
const cfoCardSections = (
  { title, figure, extras, comment, action, basis }: BankCfoCard,
  currency: string,
): ReportSection[] => [
  {
    type: 'keyValue',
    heading: `CFO kartı: ${title}`,
    items: [
      figureItem(title, figure, currency),
      ...extras.map((extra) => figureItem(extra.label, extra.figure, extra.currency ?? currency)),
      ...(basis.length ? [{ label: 'Dayanak', value: basis.join(' ') }] : []),
    ],
  },
  {
    type: 'keyValue',
    tag: 'yorum',
    heading: `CFO kartı yorumu: ${title}`,
    items: [
      { label: 'Yorum', value: comment },
      { label: 'Aksiyon', value: action },
    ],
  },
];

/**
 * The band has already been decided in the analysis; the thresholds are used only to quote the
 * limit value in the text. 'asim' gives a 'yuksek' finding, 'uyari' an 'orta' one, and any other
 * band an empty list that flatMap removes.
 */
function usageAssessment({ name, usage, band }: BankUsage, { thresholds }: BankRiskAnalysis): Finding[] {
  const used = `${name}: limit kullanımı ${formatPercent(usage.value)} ile`;
  if (band === 'asim')
    return [
      [
        'yuksek',
        `${used} aşım eşiğine (${formatPercent(thresholds.breach, 0)}) ulaşmış; kayıtlı limitte boş alan kalmamış görünüyor. Yeni kullanım planlamadan önce bankayla limit durumunu teyit edin ve gerekiyorsa Banka Süreçleri ekranında limit görüşmesi başlatın.`,
      ],
    ];
  if (band === 'uyari')
    return [
      [
        'orta',
        `${used} uyarı eşiğinde (${formatPercent(thresholds.warn, 0)}); kullanılabilir limit daralıyor. Yaklaşan vadeleri ve yenileme tarihlerini bu bankayla birlikte izleyin.`,
      ],
    ];
  return [];
}

/**
 * Bank rows and the totals row go through the same cells function, which keeps their columns
 * aligned. The source note follows the scope of the figures, either group limits or the company's
 * own.
 */
function usageTable({ findeks, currency, crossCheck }: BankRiskAnalysis): ReportSection {
  // The parameter type leaves out bank identity so that the overall figures fit as well. A bank
  // without a limit record gets no limit, risk, available, usage or band cell, but still shows its
  // product risk and check result, so products at such a bank remain visible.
  const cells = (row: Omit<BankUsage, 'bankId' | 'name' | 'reportDates'>) => ({
    ...(row.recorded && {
      limit: figureCell(row.limit),
      risk: figureCell(row.risk),
      available: figureCell(row.available),
      usage: figureCell(row.usage),
      band: row.band && USAGE_BAND_LABELS[row.band],
    }),
    productRisk: figureCell(row.crossCheck.productRisk),
    check: CROSS_CHECK_LABELS[row.crossCheck.status],
  });
  // Spread into the four money columns so that they share one currency; usage stays a percentage
  // and gets none.
  const money = { type: 'para', currency } as const;
  return {
    type: 'table',
    heading: 'Bankalara göre limit kullanımı',
    sheetName: 'Limit kullanımı',
    columns: [
      { key: 'name', label: 'Banka' },
      { key: 'limit', label: 'Limit', ...money },
      { key: 'risk', label: 'Risk', ...money },
      { key: 'available', label: 'Kullanılabilir', ...money },
      { key: 'usage', label: 'Kullanım', type: 'yuzde' },
      { key: 'band', label: 'Durum' },
      { key: 'productRisk', label: 'Ürün riski', ...money },
      { key: 'check', label: 'Karşılaştırma' },
    ],
    rows: findeks.banks.map((bank) => ({ name: bank.name, ...cells(bank) })),
    totals: cells({ ...findeks, recorded: true, crossCheck }),
    source:
      findeks.scope === 'grup' ? 'Bankaların grup limit ve riskleri' : 'Şirketin toplam limit ve riskleri',
  };
}

export const createRiskReport = () =>
  createBankReport({
    code: BANK_RISK_REPORT_CODE,
    subject: 'Banka Risk Analizi',
    description:
      'Bir para biriminde limit kullanımı, Findeks ile ürün riskinin karşılaştırması, CFO kartları ve kayıtlardaki sorunlar.',
    route: BANK_ROUTES.analysis,
    params: [{ ...CURRENCY_PARAM, defaultValue: 'TRY' }],
    source: 'Limit kayıtları, aktif banka ürünleri ve taksit planları',
    // TRY is also the fallback here, for callers whose filter holds no currency. Only company and
    // currency are taken from the filter, so a bank restriction would have no effect on this
    // report.
    content({ filter: { companyId, currency = 'TRY' }, reader }) {
      const analysis = computeBankRiskAnalysis({ companyId, currency }, reader);
      const { findeks, cards, issues, overdue } = analysis;
      const usage = findeks.banks.flatMap((bank) => usageAssessment(bank, analysis));
      // Collects the banks for which usageAssessment has already produced a breach finding;
      // returning an empty array for the others filters and maps in one pass.
      const full = new Set(findeks.banks.flatMap(({ bankId, band }) => (band === 'asim' ? bankId : [])));
      // Leaves out purely informative issues and any limit_asimi issue whose bank is in full,
      // since the same breach would otherwise be counted twice among the findings. A limit_asimi
      // issue without a bank id, or for a bank in another band, is kept.
      const pressing = issues.filter(
        ({ severity, code, bankId }) =>
          severity !== 'bilgi' && !(code === 'limit_asimi' && bankId && full.has(bankId)),
      );
      // The problem section lists all issues, including those kept out of the findings. A missing
      // available figure is stated as not calculable instead of being printed as zero. Among the
      // steps, the finansman_esnekligi action is included whenever that card exists, but the
      // borc_servisi action only when overdue.count is above zero.
      return {
        identity: [{ label: 'Para birimi', value: currency }],
        sections: [
          usageTable(analysis),
          ...commentSection(
            'Limit kullanımı değerlendirmesi',
            usage.map(([, text]) => text),
          ),
          ...cards.flatMap((card) => cfoCardSections(card, currency)),
          ...warningSection(
            'Kayıtlardaki sorunlar',
            issues.map(({ message }) => message),
          ),
        ],
        empty:
          !analysis.limitCount && !analysis.productCount && `${currency} için limit veya ürün kaydı yok.`,
        verdict:
          findeks.available.value === null
            ? 'Kullanılabilir limit hesaplanamadı.'
            : `Kullanılabilir limit ${formatMoney(findeks.available.value, currency)}.`,
        findings: [
          ...usage,
          ...pressing.map(
            ({ severity, message }): Finding => [severity === 'hata' ? 'yuksek' : 'orta', message],
          ),
        ],
        steps: cards
          .filter(({ code }) => code === 'finansman_esnekligi' || (code === 'borc_servisi' && overdue.count))
          .map(({ action }) => action),
      };
    },
  });
