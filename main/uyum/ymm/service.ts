/*
 * Registers the handlers for the file list, one file's detail, its changes, its freezing and the
 * list of its frozen copies. List, detail and freeze do their reading in a prepare step that is
 * given setImmediate to pause with, so their handlers receive a finished view. Freezing stores
 * that same prepared detail as a snapshot, and the report offered here prints such snapshots
 * later. Changes go straight to the functions of records.ts.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf } from '#shared/contracts/define.ts';
import { ymmAnlikGoruntuler } from '#shared/contracts/tesvik/destek/reports.ts';
import {
  type YmmDosyaDetay,
  type YmmDosyalarView,
  ymmDondur,
  ymmDosyaDetay,
  ymmDosyaKaydet,
  ymmDosyalar,
  ymmDurumDegistir,
  ymmKalemKaydet,
} from '#shared/contracts/uyum/ymm.ts';
import { withPauses } from '#shared/data/steps.ts';
import { DESTEK_RAPOR_ANLIK_TABLOSU } from '#shared/tesvik/destek/raporlar.ts';
import { YMM_DOSYA_ANLIK_TABLOSU, YMM_HESAP_SURUMU } from '#shared/uyum/ymm/files.ts';
import { freeze, snapshotsOf } from '../../parametre/snapshots.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { adviserItems, adviserLawDays } from '../../tesvik/destek/rapor/extras.ts';
import { sourceIdOf } from '../../tesvik/destek/rapor/service.ts';
import { buildDosyaDetay, buildDosyalarView, ymmLawDays } from './detail.ts';
import { requireFile, saveFile, saveItem, setYmmStatus } from './records.ts';
import { ymmItemTable } from './report-section.ts';
import { SNAPSHOT_REPORT } from './snapshot-report.ts';

/**
 * requireFile runs at the call itself, so a file it refuses ends the request before the build has
 * taken a step.
 */
const detailOf = (ctx: HandlerContext, named: { id: string; companyId: string }) =>
  withPauses(buildDosyaDetay(ctx, requireFile(ctx, named), todayOf(ctx)), setImmediate);

/**
 * Besides the routes it fills two slots of the support reports and offers the snapshot report, so
 * all three depend on this call having been made.
 */
export function registerYmmService(router: Router, appVersion: string): void {
  adviserItems.provide(ymmItemTable);
  adviserLawDays.provide(ymmLawDays);
  offerReports(SNAPSHOT_REPORT);
  router.handle(ymmDosyalar, (_input, _ctx, view: YmmDosyalarView) => view, {
    aside: true,
    // Companies and today's date are settled before the build starts, so one that pauses past
    // midnight keeps a single date.
    prepare: ({ companyId, includeArchived }, ctx) =>
      withPauses(
        buildDosyalarView(ctx.db, {
          companyIds: companyIdsInReach(ctx, companyId),
          includeArchived,
          today: todayOf(ctx),
        }),
        setImmediate,
      ),
  });
  router.handle(ymmDosyaDetay, (_input, _ctx, detail: YmmDosyaDetay) => detail, {
    prepare: (input, ctx) => detailOf(ctx, input),
  });
  router.handle(ymmDosyaKaydet, saveFile);
  router.handle(ymmKalemKaydet, saveItem);
  router.handle(ymmDurumDegistir, setYmmStatus);
  // The version is bound once at registration. The request calls the file fileId where detailOf
  // expects id, hence the renaming in prepare.
  router.handle(ymmDondur, freezeFile(appVersion), {
    prepare: ({ companyId, fileId }, ctx) => detailOf(ctx, { id: fileId, companyId }),
  });
  router.handle(ymmAnlikGoruntuler, (input, ctx) => ({ snapshots: listSnapshots(input, ctx) }));
}

/**
 * Snapshots are stored by source table and source id, and the input comes in two shapes: a report
 * is found by company and kind, a file by its own id.
 */
function listSnapshots(input: InputOf<typeof ymmAnlikGoruntuler>, ctx: HandlerContext) {
  const { companyId } = input;
  if ('reportKind' in input)
    return snapshotsOf(ctx.db, DESTEK_RAPOR_ANLIK_TABLOSU, sourceIdOf(companyId, input.reportKind));
  // The id goes through requireFile together with the company, so snapshots aren't looked up by an
  // id that was merely sent in.
  const { id } = requireFile(ctx, { id: input.fileId, companyId });
  return snapshotsOf(ctx.db, YMM_DOSYA_ANLIK_TABLOSU, id);
}

/**
 * Keeps both what was entered (input) and what was shown for it (result), with the calculation's
 * version, so a copy can be understood after the rules have moved on.
 */
const freezeFile =
  (appVersion: string) =>
  ({ companyId, fileId, reason }: InputOf<typeof ymmDondur>, ctx: HandlerContext, detail: YmmDosyaDetay) => {
    // The list of earlier snapshots is taken out, or each copy would carry those before it. The
    // rest stays whole: documentOfFile later needs companyName, from, to and headline from it.
    const { file, items, parameters, snapshots: _, ...shown } = detail;
    // Of three items, one without a record, one whose record has another status and one 'aktif', a
    // single record remains. This narrows input and documentLinks; result still keeps all three
    // items.
    const records = items.flatMap(({ record }) => (record?.status === 'aktif' ? record : []));
    return freeze(ctx, {
      sourceTable: YMM_DOSYA_ANLIK_TABLOSU,
      sourceId: fileId,
      companyId,
      calcKind: 'ymm-dosya',
      calcVersion: YMM_HESAP_SURUMU,
      appVersion,
      input: {
        fileId,
        taxKind: file.taxKind,
        year: file.year,
        periodId: file.periodId,
        items: records.map(({ kalemId, declaredMinor, docState, docRef }) => ({
          kalemId,
          declaredMinor,
          docState,
          docRef,
        })),
      },
      result: { file, items, parameters, ...shown },
      documentLinks: records.flatMap(({ id, docRef }) =>
        docRef ? { kind: 'ymm_kalem', id, label: docRef } : [],
      ),
      parameterRefs: parameters,
      reason,
      audited: { fileId },
    });
  };
