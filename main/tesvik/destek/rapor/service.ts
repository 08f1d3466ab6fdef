/*
 * Offers each support report to the report registry and answers two calls, one that lists the
 * reports and one that freezes a report for a company. To freeze, the prepare step first checks
 * the company and builds the report; the handler then receives the built result and stores it as a
 * snapshot. Listing and freezing meet in sourceIdOf, whose text ties a snapshot to its company and
 * kind.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { type AnlikGoruntu, ymmRaporDondur, ymmRaporlar } from '#shared/contracts/tesvik/destek/reports.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { COMPANY_PARAM } from '#shared/rapor/params.ts';
import {
  DESTEK_RAPOR_ANLIK_TABLOSU,
  DESTEK_RAPOR_HESAP_SURUMU,
  DESTEK_RAPOR_TANIMLARI,
  type DestekRaporTanimi,
  destekRaporCode,
  destekRaporTanimi,
} from '#shared/tesvik/destek/raporlar.ts';
import { freeze, snapshotsOf } from '../../../parametre/snapshots.ts';
import { registerBelgeOzeti } from '../../../rapor/assessment/document-summary.ts';
import { createBuildContext, readerOf } from '../../../rapor/definitions/build-context.ts';
import { offerReports, type ReportDefinition, reportRegistry } from '../../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { requireActiveCompany } from '../../../router/guards.ts';
import type { Router } from '../../../router/router.ts';
import { type BuiltDestekRapor, buildDestekRapor, MONTH_PARAM } from './build.ts';

const REPORTS_ROUTE = '/tesvik/destek/raporlar';

/**
 * Turns a definition into an entry of the registry. The company is made optional by overriding
 * COMPANY_PARAM after the spread, and only personel-zaman gets a month, as the other kinds would
 * show a field without effect.
 */
export function destekRaporDefinition(definition: DestekRaporTanimi): ReportDefinition {
  const { kind, title, description, sinir } = definition;
  return {
    code: destekRaporCode(kind),
    moduleId: 'tesvik',
    restsOnRecords: true,
    title: `Destek raporu: ${title}`,
    description: `${description} ${sinir}`,
    permission: 'export',
    gathers: ['uyum'],
    params: [
      {
        ...COMPANY_PARAM,
        required: false,
        hint: 'Boş bırakılırsa yetkili olduğunuz tüm şirketler.',
      },
      ...(kind === 'personel-zaman'
        ? [
            {
              key: MONTH_PARAM,
              label: 'Ay',
              type: 'ay',
              hint: 'Boş bırakılırsa içinde bulunulan ay.',
            } as const,
          ]
        : []),
    ],
    // An export needs only the document; the trace and parameter references of the same build are
    // used when freezing.
    build: async (params, ctx) => (await buildDestekRapor(definition, params, ctx)).document,
  };
}

export function registerDestekRaporService(router: Router, appVersion: string): void {
  for (const definition of DESTEK_RAPOR_TANIMLARI) {
    offerReports(destekRaporDefinition(definition));
    registerBelgeOzeti({
      kod: destekRaporCode(definition.kind),
      konu: definition.title,
      rota: REPORTS_ROUTE,
      dayanak: ['Teşvik modüllerinin kayıtlı sonuçları'],
    });
  }
  router.handle(ymmRaporlar, listReports);
  // The build is asynchronous, so it is done in prepare, and freezeReport can stay synchronous and
  // only write.
  router.handle(ymmRaporDondur, freezeReport(appVersion), {
    prepare(input, ctx) {
      // Checked before the build, so no report is put together for a company that fails the guard.
      requireActiveCompany(ctx, input.companyId);
      const report = createBuildContext(ctx.db, readerOf(ctx), ctx.nowDate, appVersion);
      // Only the company is passed on. A frozen personel-zaman report thus has no chosen month and
      // takes the build's default.
      return buildDestekRapor(requireKind(input.kind), { [COMPANY_PARAM.key]: input.companyId }, report);
    },
  });
}

/**
 * Turns an unknown kind into a BULUNAMADI error, so callers get a definition and need no check of
 * their own.
 */
function requireKind(kind: string): DestekRaporTanimi {
  const definition = destekRaporTanimi(kind);
  if (!definition) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Rapor türü'));
  return definition;
}

/**
 * Stored snapshots are found again by this text, such as "c1:projeler". With another format,
 * earlier snapshots would no longer be listed and revisions would not follow on from them.
 */
export const sourceIdOf = (companyId: string, kind: string) => `${companyId}:${kind}`;

const snapshotsOfReport = ({ db }: HandlerContext, companyId: string, kind: string): AnlikGoruntu[] =>
  snapshotsOf(db, DESTEK_RAPOR_ANLIK_TABLOSU, sourceIdOf(companyId, kind));

function listReports(
  { companyId }: InputOf<typeof ymmRaporlar>,
  ctx: HandlerContext,
): ResultOf<typeof ymmRaporlar> {
  // The last snapshot is the first of the list, which runs from the newest down. Without a company
  // the lookup is skipped, and both that case and an empty list end as null.
  const reports = DESTEK_RAPOR_TANIMLARI.map(({ kind, title, description, sinir, kaynaklar, ekler }) => ({
    kind,
    code: destekRaporCode(kind),
    title,
    description,
    limit: sinir,
    sources: [
      ...kaynaklar.map(({ code, ad, basliklar }) => ({
        code,
        name: ad,
        registered: reportRegistry.has(code),
        headings: [...basliklar],
      })),
      ...ekler.map((name) => ({ code: `ek:${name}`, name: 'Ek bölüm', registered: true, headings: [] })),
    ],
    lastSnapshot: (companyId && snapshotsOfReport(ctx, companyId, kind)[0]) || null,
  }));
  // Counts entries over all reports. Extra sections are marked as registered, so only source
  // reports can add to it.
  const missing = reports.flatMap(({ sources }) => sources).filter(({ registered }) => !registered).length;
  return {
    headline: `${reports.length} rapor hazır; her biri mevcut modüllerin kayıtlı sonuçlarından derlenir ve hesap yeniden yazılmaz.`,
    attention: [
      ...(missing
        ? [`${missing} kaynak rapor kayıtlı değil; ilgili bölümler "Bilgi bekleniyor" olarak görünür.`]
        : []),
      ...(companyId ? [] : ['Anlık görüntü almak için üst çubuktan bir şirket seçin.']),
    ],
    next: [
      'Raporu PDF, Excel ya da Word olarak almak için ilgili kartın düğmesini kullanın; kayıtlar değişse bile aynı kalacak bir kopya için "Anlık görüntü al" deyin.',
    ],
    reports,
  };
}

/**
 * The version is bound once at registration; the inner function is the handler, whose third
 * argument is what prepare returned.
 */
const freezeReport =
  (appVersion: string) =>
  (
    { companyId, kind, reason }: InputOf<typeof ymmRaporDondur>,
    ctx: HandlerContext,
    { document, trace, parameterRefs }: BuiltDestekRapor,
  ): AnlikGoruntu => {
    // Time passes while the report is built, so the company is checked again just before the
    // write.
    requireActiveCompany(ctx, companyId);
    requireKind(kind);
    // The trace is kept as the input and the document as the result. Links follow the trace, so a
    // source asked for two headings gives two links with the same id and different labels.
    return freeze(ctx, {
      sourceTable: DESTEK_RAPOR_ANLIK_TABLOSU,
      sourceId: sourceIdOf(companyId, kind),
      companyId,
      calcKind: 'destek-rapor',
      calcVersion: DESTEK_RAPOR_HESAP_SURUMU,
      appVersion,
      input: { kind, companyId, sources: trace },
      result: document,
      documentLinks: trace.map(({ source, section }) => ({
        kind: 'kaynak_rapor',
        id: source,
        label: section,
      })),
      parameterRefs,
      reason,
      audited: { kind },
    });
  };
