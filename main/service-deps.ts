import type { DatabaseHandle } from './db/connection.ts';
import type { FileDialogs } from './files/dialogs.ts';
import type { FileStore } from './files/file-store.ts';
import type { PreviewTokenStore } from './files/preview-tokens.ts';
import type { ReportsAside } from './rapor/pipeline/aside.ts';
import type { Emit } from './router/context.ts';
import type { DataPaths } from './runtime/data-paths.ts';
import type { Logger } from './runtime/log/logger.ts';
import type { GeciciStore } from './sirket/temporary-company/store.ts';
import type { YonetimRuntime } from './start/runtime.ts';
import type { FabrikaSifirlama } from './yonetim/factory-reset/service.ts';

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
  /** Reads for the reports of a large data file; absent on the thread that does. */
  reportsAside: ReportsAside | undefined;
  /** The addresses under which the window shows stored files. */
  previews: PreviewTokenStore;
  /** The temporary company: its database is the context's while one of its calls runs. */
  gecici: GeciciStore;
  /** Opens a file or folder with the system's own program. */
  openPath(path: string): Promise<void>;
  documentsDir: string;
  /** Absent in a core that can't start its program again. */
  fabrikaSifirla?: FabrikaSifirlama;
  /** false leaves out the reference data that services seed at start-up. */
  seedReferenceData: boolean;
  /** false: nothing is derived from changed data. */
  turetme: boolean;
  /** On a thread that reads for the program's own: a service goes on with nothing that an earlier run left open. */
  onlyReads: boolean;
}
