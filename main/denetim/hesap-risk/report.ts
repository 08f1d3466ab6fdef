/*
 * Builds the account risk report and the findings it gives to the document summary. Both go
 * through `load`, which resolves the company and run, performs the scan with pauses and refuses a
 * run without a summary, so the code after it can count on one. scanDocument then arranges the
 * scan into sections, and the chosen band narrows some of them. hesapRiskReport ties it together:
 * it registers the summary and returns the definition with its parameters.
 */
import { setImmediate } from 'node:timers/promises';
import type { HesapRiskAccount } from '#shared/contracts/denetim/hesap-risk.ts';
import { withPauses } from '#shared/data/steps.ts';
import {
  HESAPRISK_BAND_LABELS,
  HESAPRISK_BANDS,
  HESAPRISK_DISCLAIMER,
} from '#shared/denetim/hesap-risk/scoring.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { HESAP_RISK_REPORT_CODE } from '#shared/rapor/codes.ts';
import { hedef } from '#shared/rapor/degerlendirme/items.ts';
import type { ReportDocument, TableSection } from '#shared/rapor/document.ts';
import {
  COMPANY_PARAM,
  RAPOR_CALISTIRMA_PARAMLARI,
  type ReportParamSpec,
  type ReportParams,
  RUN_PARAM,
} from '#shared/rapor/params.ts';
import { EMPTY_VALUE, formatInteger } from '#shared/text/display.ts';
import { oncePerRequest } from '../../analiz/reports/run-report.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { attentionAt, reportSubject } from '../../rapor/definitions/report-parts.ts';
import { raporCalistirmasi } from '../../rapor/definitions/run-choice.ts';
import { runScope } from '../../rapor/screens/screen-document.ts';
import { scanDto } from './views.ts';

const TITLE = 'Hesap Risk Taraması raporu';
const SIDE_LABELS = { borc: 'Borç', alacak: 'Alacak' } as const;

/**
 * The value 'tumu' is not a band, so looking it up among the bands finds nothing and no filter is
 * applied. An unknown value has the same effect.
 */
const BAND_PARAM: ReportParamSpec = {
  key: 'bant',
  label: 'Listelenecek bant',
  type: 'secim',
  defaultValue: 'tumu',
  options: [
    { value: 'tumu', label: 'Tüm bantlar' },
    ...HESAPRISK_BANDS.map((value) => ({ value, label: HESAPRISK_BAND_LABELS[value] })),
  ],
};

/**
 * Wrapped so that the document and its summary can share one scan within a request, as the scan is
 * the costly part. The band is not used in here, so what is loaded covers all accounts whichever
 * band was chosen.
 */
const load = oncePerRequest(async (params, ctx) => {
  const subject = reportSubject(TITLE, params, ctx);
  const run = raporCalistirmasi(ctx.db, subject.id, params);
  // The scan is long and synchronous between its steps; setImmediate gives the event loop a turn
  // at the pauses, so other requests aren't held up until it ends.
  const scan = await withPauses(scanDto(ctx.db, run), setImmediate);
  if (!scan.summary)
    throw new ZvError('DOGRULAMA', scan.emptyReason ?? 'Bu çalıştırma için tarama yapılamadı.');
  // Set again after the check so that the type drops null and the later code needs no test of its
  // own.
  return { ...scan, summary: scan.summary, company: subject };
});
type Loaded = Awaited<ReturnType<typeof load>>;

/**
 * The separator is left to the caller: commas within a sentence, dots between names in a table
 * cell. An account without hits gives empty text.
 */
const hitNames = ({ hits }: HesapRiskAccount, separator: string) =>
  hits.map(({ name }) => name).join(separator);
const isUrgent = ({ band }: HesapRiskAccount) => band === 'KRITIK' || band === 'YUKSEK';

function executiveSummary({
  company,
  run,
  accounts,
  summary: { score, band, ruleCount, missingRuleCount },
}: Loaded): string {
  // Accounts with zero points are left out of the hit count and can't be named the riskiest.
  const scored = accounts.filter((account) => account.score > 0);
  // Names the riskiest account by its place, so it relies on the accounts arriving with the
  // highest score first.
  const [first] = scored;
  const urgent = scored.filter(isUrgent).length;
  // Sentences without a subject come out as undefined or 0 and are filtered away before joining.
  // With no urgent account and no rule left out, both last entries are 0 and the text ends
  // earlier. A score of 42.5 is written as 42,5.
  return [
    `${company.name} şirketinin ${run.periodLabel} mizanında ${formatInteger(accounts.length)} hesap ${ruleCount} kuralla tarandı; ${formatInteger(scored.length)} hesapta kural isabeti var.`,
    band
      ? `Bakiye ağırlıklı hesap risk puanı ${String(score).replace('.', ',')} / 100 ile "${HESAPRISK_BAND_LABELS[band]}" bandında.`
      : 'Ağırlık tabanı olmadığı için şirket hesap risk puanı hesaplanamadı.',
    first &&
      `En riskli hesap ${first.code} ${first.name}: ${first.score} puan, "${HESAPRISK_BAND_LABELS[first.band]}" bant; isabet eden kurallar ${hitNames(first, ', ')}.`,
    urgent && `Yüksek veya kritik bantta ${formatInteger(urgent)} hesap öncelikle ele alınmalıdır.`,
    missingRuleCount &&
      `${missingRuleCount} kural veri eksikliği nedeniyle bazı hesaplarda hesaplanamadı; bu kurallar puana katılmadı.`,
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * The balance is passed on in minor units and the column type leaves its formatting to the
 * renderer. Empty text in a name or in the hits shows the placeholder, hence `||` and not `??`.
 */
const accountTable = (accounts: readonly HesapRiskAccount[]): TableSection => ({
  type: 'table',
  heading: 'Hesaplar',
  columns: [
    { key: 'code', label: 'Hesap' },
    { key: 'name', label: 'Hesap adı', weight: 2 },
    { key: 'balance', label: 'Bakiye', type: 'para', weight: 1.4 },
    { key: 'side', label: 'Yön', weight: 0.7 },
    { key: 'share', label: 'Aktif payı', type: 'yuzde' },
    { key: 'score', label: 'Puan', type: 'tamsayi', weight: 0.6 },
    { key: 'band', label: 'Bant', weight: 0.7 },
    { key: 'rules', label: 'İsabet eden kurallar', weight: 3 },
  ],
  rows: accounts.map((account) => ({
    code: account.code,
    name: account.name || EMPTY_VALUE,
    balance: account.balanceMinor,
    side: account.side ? SIDE_LABELS[account.side] : EMPTY_VALUE,
    share: account.exposureShare,
    score: account.score,
    band: HESAPRISK_BAND_LABELS[account.band],
    rules: hitNames(account, ' · ') || EMPTY_VALUE,
  })),
});

async function scanDocument(params: ReportParams, ctx: ReportBuildContext): Promise<ReportDocument> {
  const scan = await load(params, ctx);
  const { company, run, summary, accounts, rules, catalog } = scan;
  // Looked up among the known bands instead of being taken as it came, which also gives it the
  // type needed for its label.
  const band = HESAPRISK_BANDS.find((known) => known === params[BAND_PARAM.key]);
  // The band narrows the account table and, through the hits, the treatment steps. The opening
  // text, the spread over bands and the state of the rules still describe the whole scan, so their
  // counts may exceed the rows listed.
  const listed = accounts.filter((account) => !band || account.band === band);
  // A rule hit by several listed accounts is held once and so gets one row of treatment steps.
  // With a band chosen, rules hit only in other bands are left out.
  const hit = new Set(listed.flatMap(({ hits }) => hits.map(({ code }) => code)));
  return {
    code: HESAP_RISK_REPORT_CODE,
    title: TITLE,
    scope: [
      ...runScope({ company, summary: run }),
      ...(band ? [{ label: 'Bant', value: HESAPRISK_BAND_LABELS[band] }] : []),
    ],
    sections: [
      { type: 'paragraph', tag: 'yorum', heading: 'Tarama özeti', text: executiveSummary(scan) },
      {
        type: 'table',
        heading: 'Bant dağılımı',
        columns: [
          { key: 'label', label: 'Bant' },
          { key: 'count', label: 'Hesap sayısı', type: 'tamsayi' },
          { key: 'balanceShare', label: 'Bakiye payı', type: 'yuzde' },
        ],
        rows: summary.bands,
      },
      accountTable(listed),
      {
        type: 'table',
        tag: 'yorum',
        heading: 'Tedavi adımları ve belgeler',
        columns: [
          { key: 'name', label: 'Kural' },
          { key: 'steps', label: 'Adımlar', weight: 3 },
          { key: 'documents', label: 'Belgeler', weight: 1.5 },
          { key: 'basis', label: 'Dayanak', weight: 1.5 },
        ],
        rows: catalog
          .filter(({ code }) => hit.has(code))
          .map(({ name, treatment, documents, basis }) => ({
            name,
            basis,
            steps: treatment.map(({ text, role }) => `${text} (${role})`).join(' '),
            documents: documents.join('; '),
          })),
      },
      {
        type: 'table',
        heading: 'Kuralların durumu',
        columns: [
          { key: 'name', label: 'Kural', weight: 2 },
          { key: 'statusLabel', label: 'Durum' },
          { key: 'hitCount', label: 'İsabet', type: 'tamsayi', weight: 0.6 },
          { key: 'reason', label: 'Açıklama', weight: 3 },
        ],
        rows: rules.map((rule) => ({ ...rule, reason: rule.reason ?? EMPTY_VALUE })),
      },
    ],
    footnotes: [scan.formulaText, scan.parameterNote],
    disclaimer: scan.disclaimer,
    orientation: 'yatay',
  };
}

/**
 * Calling this has a side effect besides returning the definition: it registers the summary under
 * the same report code, which connects the two.
 */
export function hesapRiskReport(): ReportDefinition {
  registerBelgeOzeti({
    kod: HESAP_RISK_REPORT_CODE,
    konu: 'Hesap risk taraması',
    rota: '/analiz/hesap-risk-taramasi',
    calistirmaParam: RUN_PARAM.key,
    dayanak: ['Analiz çalıştırmasının mizanı ve hesap risk kuralları'],
    uyari: HESAPRISK_DISCLAIMER,
    async ekBulgular({ params, ctx }) {
      // Fails with the same error as the report when the run can't be scanned, because the refusal
      // lies in `load`.
      const { run, summary } = await load(params, ctx);
      // Takes the top accounts of the whole scan, so a band chosen for the report doesn't hide
      // them. The link carries the run and the account code, which leads the reader to the same
      // run and not to a newer one.
      return summary.top.flatMap((account) =>
        attentionAt(
          account.band,
          `${account.code} ${account.name}: ${hitNames(account, ', ')}.`,
          hedef('/analiz/hesap-risk-taramasi', {
            parametreler: { calistirma: run.id, hesap: account.code },
            referans: account.code,
          }),
        ),
      );
    },
  });
  // The band parameter comes last, after the company and the run that the scan itself depends on;
  // scanDocument is the sole reader of it.
  return {
    code: HESAP_RISK_REPORT_CODE,
    moduleId: 'analiz',
    title: TITLE,
    permission: 'export',
    description:
      'Mizandaki hesapların risk puanları ve bantları, isabet eden kurallar, tedavi adımları ve hazırlanacak belgeler.',
    params: [COMPANY_PARAM, ...RAPOR_CALISTIRMA_PARAMLARI, BAND_PARAM],
    build: scanDocument,
  };
}
