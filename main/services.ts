import { registerBildirimService } from './alerts/service.ts';
import { registerAnalizService } from './analiz/service.ts';
import { registerArsivService } from './archive/service.ts';
import { registerDenetimService } from './audit-trail/service.ts';
import { registerAktarimService } from './backup/legacy/service.ts';
import { registerYedekService } from './backup/service.ts';
import { registerNaceService } from './companies/nace-service.ts';
import { registerCompanyService } from './companies/service.ts';
import { registerVeriSagligiService } from './data-health/service.ts';
import type { DatabaseHandle } from './db/connection.ts';
import { registerDefterService } from './defter/service.ts';
import { type FabrikaSifirlama, registerFabrikaSifirlaService } from './factory-reset/service.ts';
import type { FileDialogs } from './files/dialogs.ts';
import type { FileStore } from './files/file-store.ts';
import { registerVeriAkisiService } from './imports/service.ts';
import { registerMenuService } from './interface/menu-service.ts';
import { registerSettingsService } from './interface/settings-service.ts';
import { registerKaynakService } from './kaynak/service.ts';
import { registerKriptoService } from './kur/kripto/service.ts';
import { registerKurService } from './kur/service.ts';
import { registerLevhaOturumService } from './levha/service.ts';
import type { Logger } from './log/logger.ts';
import { registerMutabakatService } from './mutabakat/service.ts';
import { registerGenelBakisService } from './overview/service.ts';
import { registerPeriodService } from './periods/service.ts';
import { registerCompanyPurgeService } from './purge/service.ts';
import { registerDegerlendirmeService } from './rapor/assessment/service.ts';
import { registerRaporService } from './rapor/service.ts';
import type { Emit } from './router/context.ts';
import type { Router } from './router/router.ts';
import { registerIslerService } from './runtime/jobs/service.ts';
import type { YonetimRuntime } from './runtime/runtime.ts';
import { registerOrnekService } from './samples/service.ts';
import { registerAuthService } from './security/auth-service.ts';
import { registerKurtarmaService } from './security/recovery/service.ts';
import { registerIkiFaktorService } from './security/second-factor/service.ts';
import { registerSektorService } from './sektor/service.ts';
import { registerKurulumService } from './setup/service.ts';
import { registerPaylasimService } from './sharing/service.ts';
import type { DataPaths } from './start/data-paths.ts';
import { registerSystemService } from './system/service.ts';
import { registerGeciciService } from './temporary-company/service.ts';
import type { GeciciStore } from './temporary-company/store.ts';
import { registerGuncellemeService } from './updates/service.ts';
import { registerSurumService } from './updates/whats-new.ts';
import { registerProfilService } from './users/profile-service.ts';
import { registerUserService } from './users/service.ts';
import { registerYevmiyeService } from './yevmiye/service.ts';

/** The program's identity and folders. */
export interface AppInfo extends DataPaths {
  appName: string;
  appVersion: string;
  versions: { node: string };
  platform: NodeJS.Platform;
  /** Running from its sources. */
  development: boolean;
  startedAt: Date;
}

/** What registration functions share. Services read a dialog when they call it: one may put a wrapper in its place. */
export interface ServiceDeps extends FileDialogs {
  yonetim: YonetimRuntime;
  database: DatabaseHandle;
  logger: Logger;
  app: AppInfo;
  emit: Emit;
  /** Keeps the files that users hand to the program. */
  files: FileStore;
  /** The temporary company: its database is the context's while one of its calls runs. */
  gecici: GeciciStore;
  /** Opens a file or folder with the system's own program. */
  openPath(path: string): Promise<void>;
  documentsDir: string;
  /** Absent in a core that can't start its program again. */
  fabrikaSifirla?: FabrikaSifirlama;
  /** false leaves out the reference data that services seed at start-up. */
  seedReferenceData: boolean;
}

/** Binds every operation to its handler. The order is fixed: services add their jobs, scanners and reports in it. */
export function registerServices(router: Router, deps: ServiceDeps): void {
  registerAuthService(router, deps);
  registerSettingsService(router);
  registerMenuService(router);
  registerSystemService(router, deps);
  registerCompanyService(router);
  registerCompanyPurgeService(router, deps);
  registerPeriodService(router);
  registerArsivService(router);
  registerUserService(router);
  registerProfilService(router, deps);
  registerDenetimService(router);
  registerIkiFaktorService(router, deps);
  registerNaceService(router);
  registerKurtarmaService(router, deps);
  registerGenelBakisService(router);
  registerKurulumService(router);
  registerOrnekService(router);
  registerVeriSagligiService(router, deps);
  registerGeciciService(router, deps.gecici);
  registerVeriAkisiService(router);
  registerRaporService(router, deps);
  registerYedekService(router, deps);
  registerKurService(router, deps);
  registerAktarimService(router, deps);
  registerFabrikaSifirlaService(router, deps);
  registerGuncellemeService(router, deps);
  registerSurumService(router, deps);
  registerKriptoService(router, deps);
  registerBildirimService(router);
  registerIslerService(router, deps);
  registerAnalizService(router, deps);
  registerSektorService(router, deps);
  registerPaylasimService(router, deps);
  registerKaynakService(router, deps);
  registerDefterService(router, deps);
  registerYevmiyeService(router);
  registerLevhaOturumService(router, deps);
  registerDegerlendirmeService(router, deps);
  registerMutabakatService(router, deps);

  const missing = router.unhandledContracts();
  if (missing.length) throw new Error(`İşleyicisi bağlanmamış IPC sözleşmeleri: ${missing.join(', ')}`);
}
