/*
 * Connects the tool calls of the router to the code that does the work. Each call has a prepare
 * step for what must be awaited, and its result is handed to the handler. An installation is first
 * checked for role, consent and network, then runs as a job; its outcome is written to the audit
 * log and cut down to what the client needs.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  kaynakAracKur,
  kaynakAraclar,
  kaynakAracSayfasiAc,
  type ToolStatus,
} from '#shared/contracts/kaynak/araclar.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { performToolInstall, type ToolInstallResult } from './install.ts';
import { LOCALDB_DOWNLOAD_PAGE, LOCALDB_LICENSE_URL } from './releases.ts';
import { toolsStatus } from './status.ts';

type Order = InputOf<typeof kaynakAracKur>;

export function registerToolHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  router.handle(kaynakAraclar, (_, _ctx, status: ToolStatus) => status, {
    prepare: () => toolsStatus(runtime.tools(), runtime.installDeps().downloads),
  });
  // The handler can answer ok without looking, since openPage throws when it cannot open the page.
  router.handle(kaynakAracSayfasiAc, () => ({ ok: true as const }), { prepare: () => openPage(runtime) });
  router.handle(kaynakAracKur, recordInstall, { prepare: (order, ctx) => install(runtime, order, ctx) });
}

async function openPage({ deps }: KaynakRuntime): Promise<void> {
  const { openExternal } = deps.yonetim.platform;
  // Some environments have no browser to open, so the message carries the address for copying.
  if (!openExternal)
    throw new ZvError(
      'DOGRULAMA',
      `Bu ortamda tarayıcı açılamıyor. Şu adresi kopyalayıp tarayıcınızda açın: ${LOCALDB_DOWNLOAD_PAGE}`,
    );
  await openExternal(LOCALDB_DOWNLOAD_PAGE);
}

async function install(runtime: KaynakRuntime, { tool, lisansKabul, jobId }: Order, ctx: HandlerContext) {
  const { id, role } = ctx.requireUser();
  const { app, yonetim } = runtime.deps;
  // Comes before the other checks, so a user without the role learns nothing about consent or
  // network.
  if (role !== 'sahip' && role !== 'yonetici')
    throw new ZvError(
      'YETKI_YOK',
      'Araç kurulumu yalnız sahip ve yönetici rolündeki kullanıcılar tarafından yapılabilir.',
    );
  // sqlcmd passes without consent; the flag is still recorded in the audit entry.
  if (tool === 'localdb' && !lisansKabul)
    throw new ZvError(
      'DOGRULAMA',
      'LocalDB kurulumu Microsoft lisans koşullarını kabul eder; kurmadan önce koşulları okuyup "Lisans koşullarını okudum ve kabul ediyorum" onayını işaretleyin.',
    );
  if (!yonetim.platform.networkEnabled)
    throw new ZvError(
      'DOGRULAMA',
      'Dış bağlantı bu oturumda kapalı; indirme yapılamadı. Kurulum adımlarını elle izleyin.',
    );
  // The job runs under the id that the client sent, together with the user's own id. The
  // dependencies are fetched when the job starts, not when the handlers are registered.
  return runtime.jobs.run(jobId, id, (job) =>
    performToolInstall(tool, app.dataDir, runtime.installDeps(), job),
  );
}

/**
 * Failed installations are recorded too, because performToolInstall returns them as results
 * instead of throwing.
 */
function recordInstall({ tool, lisansKabul }: Order, ctx: HandlerContext, result: ToolInstallResult) {
  const { ok, message, sha256 } = result;
  // For sqlcmd the spread at the end gets false and adds nothing, so the licence link appears for
  // LocalDB alone.
  ctx.audit({
    entityTable: 'settings',
    entityId: `arac.${tool}`,
    after: {
      arac: tool,
      sonuc: ok,
      hataSinifi: result.failure,
      adres: result.url,
      sha256,
      imzaci: result.signer,
      imzaDurumu: result.signatureStatus,
      ileti: message,
      lisansKabul,
      ...(tool === 'localdb' && { lisansBaglantisi: LOCALDB_LICENSE_URL }),
    },
  });
  // The signer and the kind of failure stay in the audit entry and are not sent back.
  return { ok, message, sha256, sayfaOner: result.offerManualPage };
}
