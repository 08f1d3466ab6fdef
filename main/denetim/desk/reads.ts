/*
 * Serves the list and the summary of findings, both narrowed first to what the signed-in user may
 * see. The request and the user's rights go through scopeFilter, whose result every store query on
 * findings here takes; a null from it means nothing is visible, and the callers then answer with
 * zeros and empty lists without querying findings. The list turns one page of rows into contract
 * objects with the help of records read for the whole page. The summary counts once, grouped by
 * the store, and derives its totals, groups and sources from those same counted rows.
 */
import {
  BULGU_KAYNAK_ADLARI,
  BULGU_TUR_GRUBU_ADLARI,
  erisilebilirKaynakTurleri,
} from '#shared/bulgu/labels.ts';
import { BULGU_KAYNAK_TURLERI, BULGU_TUR_GRUPLARI } from '#shared/bulgu/sources.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { BulguOzeti, bulguListe, bulguOzet } from '#shared/contracts/denetim/bulgu.ts';
import { runControls } from '../../bulgu/run-controls.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { analysisRuns, companies, fiscalPeriods } from '../../db/schema/index.ts';
import { countCompletedAnalysisRuns, hasRunWithoutControls } from '../../db/stores/analiz/analysis-runs.ts';
import {
  companiesWithFindings,
  countFindings,
  countOpenPeriodless,
  countResolvedSince,
  type FindingsFilter,
  judgedSources,
  listBulgular,
} from '../../db/stores/bulgu/findings.ts';
import { type AuditRiskRunHead, listAuditRiskRuns } from '../../db/stores/denetim/audit-risk-runs.ts';
import type { HandlerContext } from '../../router/context.ts';
import { kuyrukOf } from '../../runtime/data-changed.ts';
import { girdiTazeligi } from '../audit/freshness.ts';
import { besideFindings, severityOf, toBulgu } from './transfer.ts';

const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

type Scope = InputOf<typeof bulguOzet>;

/** None when no source is left to see: the store would read an empty list as no filter. */
export function scopeFilter(
  ctx: HandlerContext,
  { companyId, periodId }: Scope,
  wanted: readonly string[] = [],
): FindingsFilter | null {
  const user = ctx.requireUser();
  const visible = erisilebilirKaynakTurleri(user);
  // A missing `visible` list means no restriction, so the wanted types pass unchanged. With
  // visible ['uyum'], wanting ['uyum', 'vergi_riski'] leaves ['uyum'], while wanting
  // ['vergi_riski'] leaves an empty list and so null. An empty `wanted` means that nothing was
  // asked for in particular, and then the visible types are taken as they are.
  const sourceTypes = wanted.length ? wanted.filter((type) => visible?.includes(type) ?? true) : visible;
  if (sourceTypes?.length === 0) return null;
  return { companyId, periodId, sourceTypes, companyScope: user.allCompanies ? null : user.companyIds };
}

export function listFindingsPage(
  input: InputOf<typeof bulguListe>,
  ctx: HandlerContext,
): ResultOf<typeof bulguListe> {
  const { groups, severities, limit, offset, sira: order } = input;
  const scope = scopeFilter(ctx, input, input.sourceTypes);
  if (!scope) return { items: [], total: 0, limit, offset };
  // An absent and an empty status list are treated alike: both show open findings, so accepted and
  // resolved ones have to be asked for by name.
  const statuses = input.statuses?.length ? input.statuses : (['acik'] as const);
  const filter = { ...scope, groups, severities, statuses };
  const { rows, total } = listBulgular(ctx.db, filter, { limit, offset, order });
  const beside = besideFindings(ctx.db, rows);
  return { items: rows.map((row) => toBulgu(row, beside)), total, limit, offset };
}

type Counted = ReturnType<typeof countFindings>;

/**
 * Without a status the counts of all rows are added up. Rows of 3 'acik' and 2 'kabul' give 5, and
 * 3 when 'acik' is asked for.
 */
const totalOf = (counted: Counted, status?: string) =>
  counted.reduce((sum, row) => (!status || row.status === status ? sum + row.count : sum), 0);

/**
 * An unknown stored severity falls to 'bilgi' through severityOf, so the five severities still add
 * up to `toplam`, which is counted apart from them.
 */
function openBySeverity(counted: Counted): BulguOzeti['acik'] {
  const open = { kritik: 0, yuksek: 0, orta: 0, dusuk: 0, bilgi: 0, toplam: totalOf(counted, 'acik') };
  for (const { status, severity, count } of counted)
    if (status === 'acik') open[severityOf(severity)] += count;
  return open;
}

/** The controls of a run are those of an open period. */
function isRenewed(db: Db, audit: AuditRiskRunHead | undefined): boolean {
  // A missing audit, a missing run or a missing period ends the chain with a falsy value, and the
  // answer is then false: the audit counts as not renewed by itself.
  const run = audit?.analysisRunId && findById({ db }, analysisRuns, audit.analysisRunId);
  const period = run && findById({ db }, fiscalPeriods, run.periodId);
  return Boolean(kuyrukOf(db)?.acik && period && period.status === 'acik');
}

const AUDIT_FINDINGS = ['denetim_vdk', 'denetim_gib'];

/** Where the program doesn't judge an audit's findings anew by itself, they are renewed only when it is saved again. */
function outdatedAudits({ db }: HandlerContext, scope: FindingsFilter): string[] {
  const sourceTypes = AUDIT_FINDINGS.filter((type) => scope.sourceTypes?.includes(type) ?? true);
  // An empty list passed on would be read by the store as no filter, and companies with findings
  // of other sources would come back.
  if (!sourceTypes.length) return [];
  return companiesWithFindings(db, { ...scope, sourceTypes, statuses: ['acik'] }).flatMap((companyId) => {
    const [run] = listAuditRiskRuns(db, companyId);
    // Checked before freshness, since an audit that is renewed without the user needs no notice
    // even if its inputs have changed.
    if (isRenewed(db, run)) return [];
    const { status, changedSources } = girdiTazeligi(db, companyId, run);
    if (status !== 'eski') return [];
    const name = findById({ db }, companies, companyId)?.name;
    return `${name}: denetim riski bulguları kayıtlı analizdendir ve girdileri o günden sonra değişti (${changedSources.join(', ')}). Denetim riski ekranında “Analizi kaydet” deyince yenilenirler.`;
  });
}

export function summarizeFindings(input: Scope, ctx: HandlerContext): BulguOzeti {
  const { db } = ctx;
  const { companyId, periodId = null } = input;
  const user = ctx.requireUser();
  const scope = scopeFilter(ctx, input);
  // With nothing visible the empty list flows through the same sums below and gives zeros, so the
  // answer keeps its full shape.
  const counted = scope ? countFindings(db, scope) : [];
  const acik = openBySeverity(counted);
  const weekAgo = new Date(ctx.nowDate.getTime() - WEEK_MS).toISOString();
  const ownCompanies = user.allCompanies ? null : user.companyIds;
  // Analyses are counted by company and period and not by source type, so these numbers can be
  // above zero for a user who sees no findings.
  const runs = { companyIds: companyId ? [companyId] : ownCompanies, periodId };
  // When this is falsy the spread below adds no key at all, so the presence of
  // `bekleyenKontroller` is itself the sign that controls are still awaited.
  const isIncomplete = kuyrukOf(db)?.acik && hasRunWithoutControls(db, runs);
  return {
    acik,
    kabul: totalOf(counted, 'kabul'),
    cozuldu: totalOf(counted, 'cozuldu'),
    bugunDikkat: acik.kritik + acik.yuksek,
    buHaftaKapanan: scope ? countResolvedSince(db, scope, weekAgo) : 0,
    analizSayisi: countCompletedAnalysisRuns(db, runs),
    ...(isIncomplete && { bekleyenKontroller: runControls().map(({ ad }) => ad) }),
    eskiyenDenetimler: scope ? outdatedAudits(ctx, scope) : [],
    donemsizAcik: scope && periodId ? countOpenPeriodless(db, scope) : 0,
    gruplar: BULGU_TUR_GRUPLARI.map((group) => ({
      group,
      label: BULGU_TUR_GRUBU_ADLARI[group] ?? group,
      acik: openBySeverity(counted.filter(({ groupCode }) => groupCode === group)),
    })),
    calisanKaynaklar: scope ? judgedSources(db, scope) : [],
    kaynaklar: BULGU_KAYNAK_TURLERI.flatMap((sourceType) => {
      // A source with no counted row is dropped here, whereas the groups above are listed even
      // with zeros.
      const own = counted.filter((row) => row.sourceType === sourceType);
      const label = BULGU_KAYNAK_ADLARI[sourceType] ?? sourceType;
      return own.length ? { sourceType, label, acik: totalOf(own, 'acik'), toplam: totalOf(own) } : [];
    }),
  };
}
