/*
 * Turns the risk chain of a run into a report document, and offers the same data to the assessment
 * summary. The document, the reason for a missing run and the extra findings all go through load,
 * which gathers the company, its rules and, if a run is found, the chain view. With a run the
 * sections follow the view from notes to reconciliation; without one a notice gives the reason and
 * the rules are still listed. riskRulesReport ties this together and registers the summary as a
 * side effect.
 */
import { setImmediate } from 'node:timers/promises';
import type { RiskChainView, RiskRule } from '#shared/contracts/denetim/risk-zinciri.ts';
import { withPauses } from '#shared/data/steps.ts';
import { RULE_STATUS_TEXT } from '#shared/denetim/kpi.ts';
import { standardFindingId } from '#shared/denetim/risk-zinciri/chain.ts';
import {
  chainCounts,
  evaluationText,
  RECON_STATUS_TEXT,
  RECON_STATUSES,
  RISK_CHAIN_LEVEL_TEXT,
  RISK_CHAIN_NOTE,
} from '#shared/denetim/risk-zinciri/labels.ts';
import { conditionText } from '#shared/denetim/risk-zinciri/user-rules.ts';
import { ratioGravity } from '#shared/oran/health/ratio-gravity.ts';
import { RISK_KURALLARI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { hedef } from '#shared/rapor/degerlendirme/items.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import {
  COMPANY_PARAM,
  RAPOR_CALISTIRMA_PARAMLARI,
  type ReportParamSpec,
  type ReportParams,
  RUN_PARAM,
  raporBaglami,
} from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { oncePerRequest } from '../../analiz/reports/run-report.ts';
import { ratioNoteSections } from '../../analiz/runs/ratio-notes.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { ratioCards } from '../../oran/views/ratio-cards.ts';
import { runStanding } from '../../oran/views/run-standing.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { attentionAt, reportSubject, textTable } from '../../rapor/definitions/report-parts.ts';
import { calistirmaCoz } from '../../rapor/definitions/run-choice.ts';
import { readContext } from '../../rapor/screens/read-context.ts';
import { runScope, screenDocument } from '../../rapor/screens/screen-document.ts';
import { riskChainInSteps } from './compute.ts';
import { listStoredRules } from './rules.ts';

const TITLE = 'Risk Kuralları raporu';

/**
 * Section headings, except calistirmaYok, which is the title of the notice shown when no run is
 * found.
 */
const RISK_HEADINGS = {
  zincirOzet: 'Risk zinciri özeti',
  bulgular: 'Risk bulguları',
  aciklamalar: 'Risk zinciri açıklamaları',
  kurallar: 'Kullanıcı tanımlı risk kuralları',
  degerlendirme: 'Kullanıcı kurallarının değerlendirmesi',
  mutabakatOzet: 'Mutabakat özeti',
  mutabakat: 'Mutabakat testleri',
  mutabakatAciklama: 'Mutabakat açıklamaları',
  calistirmaYok: 'Analiz çalıştırması yok',
} as const;

/**
 * Off by default. The filter in load tests for exactly true, so an absent value leaves the
 * archived rules out as well.
 */
const ARCHIVE_PARAM: ReportParamSpec = {
  key: 'arsiv',
  label: 'Arşivdeki kuralları da listele',
  type: 'evetHayir',
  defaultValue: false,
};

/** The ratios whose findings don't make the report's level graver. */
function lightFindings(db: Db, run: AnalysisRunRow): ReadonlySet<unknown> {
  // The ids take the form that standardFindingId gives them, so that they can be matched with the
  // ids of the chain's findings. Cards of any other gravity, or of none, add nothing to the set.
  const standing = runStanding(db, run);
  return new Set(
    ratioCards(db, run.id).flatMap((card) =>
      ratioGravity({ ...card, value: card.value.value }, standing)?.agirlik === 'orta'
        ? standardFindingId(card.code)
        : [],
    ),
  );
}

/** The rules are reported without a run too. */
const load = oncePerRequest(async (params, ctx) => {
  // The company is settled before the run, because its rules are listed even when no run can be
  // chosen.
  const company = reportSubject(TITLE, params, ctx);
  const read = readContext(ctx);
  const found = calistirmaCoz(ctx.db, company.id, raporBaglami(params));
  // All the fields that need a run hang on found.ok: either view is filled and noRun is empty, or
  // view is null and noRun holds one reason. The other functions rely on this pairing. Handing
  // setImmediate to withPauses gives the event loop a turn between the steps of the chain.
  return {
    company,
    rules: listStoredRules(read, company.id).filter(
      ({ status }) => params[ARCHIVE_PARAM.key] === true || status !== 'arsiv',
    ),
    view: found.ok ? await withPauses(riskChainInSteps(read, found.run.id), setImmediate) : null,
    notes: found.ok ? ratioNoteSections(ctx.db, found.run.id) : [],
    light: found.ok ? lightFindings(ctx.db, found.run) : new Set(),
    noRun: found.ok ? [] : [found.yok.neden],
  };
});

/**
 * The items carry the type 'tamsayi' because they are whole counts and not amounts of money.
 */
const counts = (heading: string, items: readonly { label: string; value: number }[]): ReportSection => ({
  type: 'keyValue',
  heading,
  items: items.map((item) => ({ ...item, type: 'tamsayi' })),
});

function chainSections({ summary, findings }: RiskChainView): ReportSection[] {
  const { levels, origins } = chainCounts(summary);
  // Findings are split over two tables: the first holds the level and the calculation, the second
  // the reason and what to check. Only the second is tagged 'yorum', which keeps commentary apart
  // from calculated facts. Both are in the chain's order, so a title can be followed from one to
  // the other.
  return [
    counts(RISK_HEADINGS.zincirOzet, [...levels, ...origins]),
    textTable(
      RISK_HEADINGS.bulgular,
      { Seviye: 0.7, Bulgu: 2, Kaynak: 1.2, Hesap: 4 },
      findings.map(({ level, title, sourceDoc, calculation }) => [
        RISK_CHAIN_LEVEL_TEXT[level],
        title,
        sourceDoc,
        calculation,
      ]),
    ),
    {
      ...textTable(
        RISK_HEADINGS.aciklamalar,
        { Bulgu: 1, Neden: 2, 'Kontrol edilecek': 2 },
        findings.map(({ title, reason, check }) => [title, reason, check]),
      ),
      tag: 'yorum',
    },
  ];
}

/**
 * Expects rules that load has already filtered, so a paused rule is listed here with its status
 * although it isn't in force. Table cells are text, hence the conversion of the weight.
 */
const ruleTable = (rules: readonly RiskRule[]) =>
  textTable(
    RISK_HEADINGS.kurallar,
    { Kural: 1.5, Koşul: 2, Seviye: 0.7, Ağırlık: 0.7, Durum: 0.9, Uyarı: 2.5 },
    rules.map((rule) => [
      rule.name,
      conditionText(rule),
      RISK_CHAIN_LEVEL_TEXT[rule.level],
      String(rule.weight),
      RULE_STATUS_TEXT[rule.status],
      rule.message,
    ]),
  );

/**
 * The outcome has three states, with null for a rule that couldn't be decided, so it is worded by
 * evaluationText and not as a plain yes or no. The reason column explains it.
 */
const evaluationTable = ({ ruleEvaluations }: RiskChainView) =>
  textTable(
    RISK_HEADINGS.degerlendirme,
    { Kural: 1.5, Gösterge: 1.5, Sonuç: 1, Açıklama: 3 },
    ruleEvaluations.map(({ name, metricName, triggered, reason }) => [
      name,
      metricName,
      evaluationText(triggered),
      reason,
    ]),
  );

function reconciliationSections({ reconciliation: { tests, summary } }: RiskChainView): ReportSection[] {
  // Everything that doesn't agree needs an explanation, including tests that couldn't be compared.
  const open = tests.filter(({ status }) => status !== 'uyumlu');
  // The summary walks the list of statuses and not the tests, so a status that no test has keeps
  // its row. The figures table leaves out tests that couldn't be compared, as they have no
  // difference to show. With one 'uyumlu', one 'fark' and one 'karsilastirilamadi' test, the
  // figures table has the first two and the explanations the last two.
  return [
    counts(
      RISK_HEADINGS.mutabakatOzet,
      RECON_STATUSES.map((status) => ({ label: RECON_STATUS_TEXT[status], value: summary[status] })),
    ),
    {
      type: 'table',
      heading: RISK_HEADINGS.mutabakat,
      columns: [
        { key: 'title', label: 'Test', weight: 2.5 },
        { key: 'left', label: 'İlk belge', type: 'para' },
        { key: 'right', label: 'İkinci belge', type: 'para' },
        { key: 'difference', label: 'Fark', type: 'para' },
        { key: 'status', label: 'Durum' },
      ],
      rows: tests
        .filter(({ status }) => status !== 'karsilastirilamadi')
        .map(({ title, left, right, difference, status }) => ({
          title,
          left: figureCell(left.value),
          right: figureCell(right.value),
          difference: figureCell(difference),
          status: RECON_STATUS_TEXT[status],
        })),
    },
    textTable(
      RISK_HEADINGS.mutabakatAciklama,
      { Test: 1.5, Durum: 1, Açıklama: 3 },
      open.map(({ title, status, note, possibleCause, checkSource }) => [
        title,
        RECON_STATUS_TEXT[status],
        [note, possibleCause, checkSource].filter(Boolean).join(' '),
      ]),
    ),
  ];
}

async function riskRulesDocument(params: ReportParams, ctx: ReportBuildContext): Promise<ReportDocument> {
  const { company, rules, view, notes, noRun } = await load(params, ctx);
  // The scope comes from the run's summary when there is a run; otherwise the company is all that
  // can be named.
  return screenDocument({
    code: RISK_KURALLARI_REPORT_CODE,
    title: TITLE,
    scope: view
      ? runScope({ company, summary: view.run })
      : [{ label: 'Şirket', value: companyLabel(company) }],
    sections: view
      ? [
          ...notes,
          ...chainSections(view),
          ruleTable(rules),
          evaluationTable(view),
          ...reconciliationSections(view),
        ]
      : [
          { type: 'warning', level: 'bilgi', title: RISK_HEADINGS.calistirmaYok, messages: noRun },
          ruleTable(rules),
        ],
    footnotes: [RISK_CHAIN_NOTE],
  });
}

/**
 * Calling this also registers the assessment summary under the same report code, so it belongs in
 * the start-up registration and not in a request.
 */
export function riskRulesReport(): ReportDefinition {
  const rota = '/analiz/risk-kurallari';
  registerBelgeOzeti({
    kod: RISK_KURALLARI_REPORT_CODE,
    konu: 'Risk zinciri',
    rota,
    calistirmaParam: RUN_PARAM.key,
    dayanak: ['Analiz çalıştırmasının oranları, mali tabloları ve şirketin risk kuralları'],
    uyari: RISK_CHAIN_NOTE,
    // With a run the list is empty and this gives undefined, which means that nothing is missing.
    eksikNeden: async ({ params, ctx }) => (await load(params, ctx)).noRun[0],
    async ekBulgular({ params, ctx }) {
      const { view, light } = await load(params, ctx);
      // A calculation may or may not end in a full stop; the last one is cut and one is added, so
      // both "1,17 < 1,20." and "1,17 < 1,20" end in a single stop. Findings whose id is in the
      // light set are then lowered to 'orta', whatever weight their chain level gave them.
      return (view?.findings ?? []).flatMap(({ id, title, level, calculation }) =>
        attentionAt(
          level,
          `${title}: ${calculation.replace(/\.$/, '')}.`,
          hedef(rota, { referans: title }),
        ).map((item) => (light.has(id) ? { ...item, agirlik: 'orta' as const } : item)),
      );
    },
  });
  return {
    code: RISK_KURALLARI_REPORT_CODE,
    moduleId: 'analiz',
    gathers: ['banka'],
    title: TITLE,
    permission: 'export',
    description:
      'Risk zinciri bulguları ve açıklamaları, kullanıcı tanımlı risk kuralları ve değerlendirmeleri, mizan ↔ bilanço ↔ gelir tablosu ↔ beyanname mutabakat testleri.',
    params: [COMPANY_PARAM, ...RAPOR_CALISTIRMA_PARAMLARI, ARCHIVE_PARAM],
    build: riskRulesDocument,
  };
}
