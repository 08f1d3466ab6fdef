/*
 * Compares stored loan offers within groups that share currency, amount and term. The content
 * function gets the groups ready made from compareStoredOffers, draws one table for each, and has
 * cheapestOf write a sentence where a comparison is possible. Those sentences form the closing
 * comment section, and the first of them is also the verdict. Costs are estimates from calculated
 * plans, so the suggested step asks for a binding plan from the bank.
 */
import { OFFER_FREQUENCY_LABELS, PRINCIPAL_METHOD_LABELS } from '#shared/banka/kredi/terms.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { OfferComparison } from '#shared/contracts/banka/offers.ts';
import { BANK_OFFERS_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportColumn, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoney, formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { compareStoredOffers } from '../records/offers.ts';
import {
  BANK_PARAM,
  CURRENCY_PARAM,
  commentSection,
  companyColumn,
  createBankReport,
  type Finding,
  type ReportScope,
  warningSection,
} from './bank-report.ts';

type Group = OfferComparison['groups'][number];

/**
 * Names a group by what its offers have in common. The table heading and the cheapest-offer
 * sentence both use it, so a reader can match one to the other. The company is added only when the
 * scope covers several.
 */
const titleOf = (
  { companyName, amountMinor, currency, termMonths }: Group,
  { multiCompany }: Pick<ReportScope, 'multiCompany'>,
) =>
  `${multiCompany ? `${companyName} · ` : ''}${formatMoneyMinor(amountMinor, currency)} · ${termMonths} ay`;

/**
 * All offers in a group share one currency, so it is set on the money columns and left out of the
 * cells. The cheapest offer is marked by its id in bold, not by its position, so the mark does not
 * depend on the order of the rows.
 */
function groupTable(group: Group, scope: ReportScope): ReportSection {
  const money = (key: string, label: string): ReportColumn => ({
    key,
    label,
    type: 'para',
    currency: group.currency,
  });
  // The nominal rate is a stored term of the offer and goes in directly, while the cost figures
  // are calculated and pass through figureCell. The last money column includes the upfront fee, as
  // its label says.
  return {
    type: 'table',
    heading: titleOf(group, scope),
    landscape: true,
    columns: [
      ...companyColumn(scope),
      { key: 'bank', label: 'Banka' },
      { key: 'rate', label: 'Nominal faiz', type: 'yuzde', decimals: 2 },
      { key: 'terms', label: 'Ödeme' },
      { key: 'yearlyCost', label: 'Yıllık maliyet', type: 'yuzde', decimals: 2 },
      money('interest', 'Faiz'),
      money('tax', 'Vergi'),
      money('upfrontFee', 'Peşin masraf'),
      money('cost', 'Toplam maliyet'),
      { key: 'costRatio', label: 'Maliyet oranı', type: 'yuzde' },
      money('total', 'Toplam ödeme (masraf dahil)'),
      { key: 'collateral', label: 'Teminat şartı' },
    ],
    rows: group.offers.map(({ offer, bankName, costRatio, yearlyCost, plan }) => ({
      company: scope.companyName(offer.companyId),
      bank: { value: bankName, bold: offer.id === group.cheapestOfferId },
      rate: offer.nominalRate,
      terms: `${OFFER_FREQUENCY_LABELS[offer.frequency]}, ${PRINCIPAL_METHOD_LABELS[offer.principalMethod]}`,
      yearlyCost: figureCell(yearlyCost),
      interest: figureCell(plan.interest),
      tax: figureCell(plan.tax),
      upfrontFee: figureCell(plan.upfrontFee),
      cost: figureCell(plan.cost),
      costRatio: figureCell(costRatio),
      total: figureCell(plan.total),
      collateral: offer.collateralRequirement,
    })),
  };
}

/**
 * Takes the bank, the rate and the cost from the first offer, so it relies on each group being
 * sorted with the lowest yearly cost first. If that order changed, the sentence could name a
 * different bank than the bold row in the table.
 */
function cheapestOf(group: Group, scope: ReportScope): string[] {
  const [first, second] = group.offers;
  // A single offer has nothing to be compared with, and a group without a cheapest id has no
  // winner; both give no sentence. Groups of 3, 1 and 2 offers thus yield two sentences at most.
  if (!first || !second || !group.cheapestOfferId) return [];
  return [
    `${titleOf(group, scope)}: en düşük tahmini yıllık maliyet ${first.bankName} teklifinde (${formatPercent(first.yearlyCost.value, 2)}; toplam ${formatMoney(first.plan.cost.value, group.currency)}).`,
  ];
}

export const createOffersReport = () =>
  createBankReport({
    code: BANK_OFFERS_REPORT_CODE,
    subject: 'Teklif Karşılaştırma',
    description:
      'Aktif kredi teklifleri; para birimi, tutarı ve vadesi aynı olanlar tahmini yıllık maliyetine göre sıralı.',
    route: BANK_ROUTES.offers,
    params: [BANK_PARAM, CURRENCY_PARAM],
    source: 'Aktif teklif kayıtları; planlar nominal oranla tahmin edilir',
    content(scope) {
      // The start date belongs to the calculated plans and is shown in the report's identity,
      // because the estimated figures depend on it.
      const { groups, warnings, startDate } = compareStoredOffers(scope.filter, scope.reader);
      // With several groups the verdict quotes only the first sentence. If no group can be
      // compared, the verdict is undefined and the comment section receives an empty list, though
      // the tables are still drawn.
      const cheapest = groups.flatMap((group) => cheapestOf(group, scope));
      return {
        identity: [{ label: 'Plan başlangıcı', value: formatDate(startDate) }],
        sections: [
          ...warningSection('Karşılaştırma uyarıları', warnings),
          ...groups.map((group) => groupTable(group, scope)),
          ...commentSection('En ucuz teklifler', cheapest),
        ],
        empty: !groups.length && 'aktif teklif yok.',
        verdict: cheapest[0],
        findings: warnings.map((warning): Finding => ['orta', warning]),
        steps: groups.length
          ? ['Karar vermeden önce bankadan kesin ödeme planını ve teminat şartını yazılı isteyin.']
          : [],
      };
    },
  });
