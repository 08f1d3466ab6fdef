import type { InputOf } from '#shared/contracts/define.ts';
import {
  zirveKlsHazirla,
  zirveKlsIcerikOku,
  zirveKlsKlasorSec,
  zirveKlsLevhaKlasoruOku,
  zirveKlsSgkOku,
  zirveKlsTarama,
} from '#shared/contracts/kaynak/klasor.ts';
import type { HandlerContext } from '../../router/context.ts';
import { registerZirveKunyeHandlers } from '../kunye/service.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { plateFolderTable, type ReadPlates, readPlateFolder } from './plates.ts';
import { copyYear, type PreparedYear, recordYear } from './prepare-year.ts';
import { bordroOku } from './read-file.ts';
import { pickAndScan, readPass, requireLocalDb } from './scan.ts';
import { auditFolderRead, elapsedSince, firmaVeYil, type Tarama, TaramaDeposu } from './scans.ts';
import { taramaDto } from './view.ts';

export function registerZirveKlasorHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  const scans = new TaramaDeposu();
  router.handle(zirveKlsKlasorSec, (_order, ctx, scan: Tarama | null) => showScan(scan, ctx), {
    prepare: ({ jobId }, ctx) => pickAndScan(runtime, scans, jobId, ctx),
  });
  router.handle(
    zirveKlsIcerikOku,
    ({ scanId }, ctx, pass: Pass) => showPass(scans.al(scanId, ctx), pass, ctx),
    {
      prepare: (order, ctx) => readPass(runtime, scans.al(order.scanId, ctx), order, ctx),
    },
  );
  router.handle(zirveKlsTarama, ({ scanId }, ctx) => taramaDto(scans.al(scanId, ctx), ctx));
  router.handle(zirveKlsHazirla, (order, ctx, year: PreparedYear) => recordYear(runtime, order, ctx, year), {
    prepare: (order, ctx) => copyYear(runtime, scans.al(order.scanId, ctx), order, ctx),
  });
  router.handle(zirveKlsSgkOku, (_order, ctx, read: Payroll) => showPayroll(read, ctx), {
    prepare: (order, ctx) => readPayroll(runtime, scans.al(order.scanId, ctx), order, ctx),
  });
  router.handle(
    zirveKlsLevhaKlasoruOku,
    ({ scanId }, ctx, read: ReadPlates | null) =>
      plateFolderTable(read, scanId ? scans.al(scanId, ctx) : null, ctx),
    { prepare: ({ jobId }, ctx) => readPlateFolder(runtime, jobId, ctx) },
  );
  registerZirveKunyeHandlers(runtime, scans);
}

type Pass = Awaited<ReturnType<typeof readPass>>;
type Payroll = Awaited<ReturnType<typeof readPayroll>>;

function showScan(scan: Tarama | null, ctx: HandlerContext) {
  if (!scan) return { status: 'iptal' as const, tarama: null };
  const tarama = taramaDto(scan, ctx);
  const { adayDosya, gezilenGirdi, sinirAsildi, onbellektenGelen } = tarama;
  auditFolderRead(ctx, scan.taramaSureMs, {
    adayDosya,
    gezilenGirdi,
    sinirAsildi,
    onbellektenGelen,
    kaynakKlasoreYazilmadi: true,
    ayarDosyalariAcilmadi: true,
  });
  return { status: 'ok' as const, tarama };
}

function showPass(scan: Tarama, { butur, sureMs }: Pass, ctx: HandlerContext) {
  const tarama = taramaDto(scan, ctx);
  const { okunan, okunamayan, bekleyen, yasakSutunSayisi: yasakSutunAtilan } = tarama;
  auditFolderRead(ctx, sureMs, {
    butur,
    okunan,
    okunamayan,
    bekleyen,
    yasakSutunAtilan,
    kaynakDosyalaraYazilmadi: true,
  });
  return tarama;
}

async function readPayroll(
  runtime: KaynakRuntime,
  scan: Tarama,
  { firmaKey, yil, jobId }: InputOf<typeof zirveKlsSgkOku>,
  ctx: HandlerContext,
) {
  const { dosya } = firmaVeYil(scan, firmaKey, yil);
  await requireLocalDb(runtime);
  const started = performance.now();
  const payroll = await runtime.jobs.run(jobId, ctx.requireUser().id, (job) =>
    bordroOku({ ...job, runtime, label: `zks${yil}`, now: ctx.now }, dosya),
  );
  return { payroll, sureMs: elapsedSince(started) };
}

function showPayroll({ payroll, sureMs }: Payroll, ctx: HandlerContext) {
  auditFolderRead(ctx, sureMs, {
    okunanSatir: { bordro: payroll.satirlar.length },
    durum: payroll.durum,
    kimlikNumarasiOkunmadi: true,
    yazilanKayit: 0,
  });
  return payroll;
}
