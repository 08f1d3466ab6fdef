/*
 * Builds the view of a company's or several companies' intellectual property rights, with their
 * incomes, tasks, issues and support. Incomes are assessed first, across all rights and in the
 * order they were entered, because an invoice counted for one right affects the next. The rows are
 * then put together per right from those results. Along the way, params gathers the parameters
 * that were read and entries the issues for the summary, and both go into the view at the end.
 */
import type { FikriHaklarView } from '#shared/contracts/tesvik/girisim/intellectual-property.ts';
import type { ParameterReading } from '#shared/tesvik/arge/parameters.ts';
import {
  assessIpAsset,
  assessIpIncome,
  assessIpSupport,
  type IpIncomeAssessment,
  ipIncomeIssues,
  ipTaskIssues,
} from '#shared/tesvik/girisim/ip.ts';
import { entriesOf, type IssueEntry } from '#shared/tesvik/girisim/issue.ts';
import { girisParamUsage } from '#shared/tesvik/girisim/parameters.ts';
import type { RevenueUse } from '#shared/tesvik/revenue-use.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import {
  listGirisIpAssets,
  listGirisIpIncomes,
  listGirisIpTasks,
} from '../../db/stores/tesvik/girisim/records.ts';
import { invoicesOfRights, zoneUses } from '../uses.ts';
import { assetInput } from './inputs.ts';
import { loadGirisParams, shownRecords, summaryOf, type ViewOptions } from './summary.ts';

/**
 * What to do next for each kind of issue, passed to summaryOf as its steps.
 */
const NEXT_IP = {
  tescil_tarihi: 'Tescilli hakların belge tarihini yazın.',
  koruma_bitti: 'Koruması biten hakların durumunu güncelleyin.',
  koruma_bitiyor:
    'Koruması bitmek üzere olan marka ve tasarımları yenileyin; patent ve faydalı modelin istisnası korumayla birlikte biter.',
  arge_bagi: "Buluşun Türkiye'deki Ar-Ge faaliyetine bağını belgeleyin.",
  tgb_cakisma: 'Gelirin hangi istisnayla beyan edileceğine karar verin.',
  gorev_gecikti: 'Tarihi geçen görevleri tamamlayın.',
  gorev_yaklasti: 'Tarihi yaklaşan görevleri yapın.',
  gelir_dogrulanmali: 'Gelirlerin istisna koşullarını belgelerinden tamamlayın.',
  gelir_eksik: 'Buluşa atfedilen kazancı yazın.',
  atif_dayanagi: 'Kazancın buluşa nasıl atfedildiğini yazın.',
} as const;

const isActive = ({ status }: { status: string }) => status === 'aktif';

export function buildFikriHaklarView(db: Db, options: ViewOptions): FikriHaklarView {
  const { today } = options;
  const shown = shownRecords(options);
  const set = loadGirisParams(db);
  const params: ParameterReading[] = [];
  const entries: IssueEntry[] = [];

  const assets = listGirisIpAssets(db, shown);
  // Incomes and tasks are read for the listed rights alone, under the same options as the rights
  // themselves.
  const children = { ...shown, assetIds: assets.map(({ id }) => id) };
  const allIncomes = listGirisIpIncomes(db, children);
  const incomesOf = Map.groupBy(allIncomes, ({ assetId }) => assetId);
  const projectOf = new Map(assets.map(({ id, projectId }) => [id, projectId]));
  // The project comes from the right, as an income has none of its own; null when the right isn't
  // tied to one. The same shape serves to load the zone uses and to look them up, so the two have
  // to stay alike.
  const revenueOf = ({ companyId, assetId, ...income }: (typeof allIncomes)[number]) => ({
    companyId,
    projectId: projectOf.get(assetId) ?? null,
    documentNo: income.documentRef,
    day: income.incomeOn,
    minor: income.amountMinor,
  });
  const companyIds = [...new Set(assets.map(({ companyId }) => companyId))];
  const zoneUseOf = zoneUses(db, companyIds, allIncomes.map(revenueOf));
  const assetOf = new Map(assets.map((asset) => [asset.id, asset]));
  // Sorted from latest to earliest because a later entry overwrites an earlier one in a Map: of
  // transfers in May and March, March remains. Archived incomes don't count as a transfer.
  const soldOn = new Map(
    allIncomes
      .filter((income) => isActive(income) && income.kind === 'devir')
      .toSorted((a, b) => b.incomeOn.localeCompare(a.incomeOn))
      .map(({ assetId, incomeOn }) => [assetId, incomeOn]),
  );
  // Remembers the invoices it has been shown, so it is made anew for each view and has to be
  // shared by the whole loop.
  const countedAlready = invoicesOfRights();
  const assessments = new Map<string, IpIncomeAssessment>();
  // Whoever was entered first keeps the invoice.
  for (const income of allIncomes.toSorted(
    (a, b) => a.createdAt.localeCompare(b.createdAt) || a.id.localeCompare(b.id),
  )) {
    const asset = assetOf.get(income.assetId);
    if (!asset) continue;
    // Called up to twice for an income, with nothing but the competing use of the revenue changing
    // between the calls.
    const assess = (zoneUse: RevenueUse | null) =>
      assessIpIncome(assetInput(asset), { ...income, zoneUse, soldOn: soldOn.get(asset.id) }, set);
    const own = assess(zoneUseOf(revenueOf(income)));
    // An archived income, or one outside the exemption, must not claim an invoice, or it would
    // shut out a later income that is entitled to it.
    const isCounted = isActive(income) && own.decision === 'kapsam_icinde';
    const counted = isCounted ? countedAlready(asset.title, income) : null;
    // If two incomes share an invoice, the one entered first keeps its own assessment, and the
    // second is assessed again with the first one's use in place of the zone's.
    assessments.set(income.id, counted ? assess(counted) : own);
  }
  const tasksOf = Map.groupBy(listGirisIpTasks(db, children), ({ assetId }) => assetId);
  const rows = assets.map((asset) => {
    const input = assetInput(asset);
    const tasks = tasksOf.get(asset.id) ?? [];
    // Goes back to the order of the query; the order of entry mattered only for the invoices.
    const incomes = (incomesOf.get(asset.id) ?? []).flatMap((income) => {
      const assessment = assessments.get(income.id);
      if (!assessment) return [];
      // Archived incomes add their parameters too, since their figures are shown as well.
      params.push(...assessment.params);
      return { ...assessment, income };
    });
    // Archived incomes stay in the row but raise no issues.
    const active = incomes.filter(({ income }) => isActive(income));
    const issues = [
      ...assessIpAsset(input, today),
      ...ipIncomeIssues(
        input,
        active.map(({ income, decision, exemption }) => ({ ...income, decision, exemption })),
      ),
      ...ipTaskIssues(input, tasks.filter(isActive), today),
    ];
    // The issues of an archived right are still shown on its row but stay out of the summary, so
    // they don't call for action.
    if (isActive(asset)) entries.push(...entriesOf(asset.companyId, issues));
    return {
      asset,
      issues,
      support: assessIpSupport(input),
      incomes: incomes.map(({ exemption, ...income }) => ({ ...income, exemption: toFigureDto(exemption) })),
      tasks,
    };
  });
  return {
    asOf: today,
    ...summaryOf(db, assets, entries, {
      noun: 'fikrî hak',
      steps: NEXT_IP,
      empty: 'İlk patent, faydalı model ya da markanızı ekleyerek başlayın.',
      quiet: 'Bekleyen işlem görünmüyor; yıllık ücret ve yenileme tarihlerini görev olarak ekleyin.',
    }),
    params: girisParamUsage(params),
    assets: rows,
  };
}
