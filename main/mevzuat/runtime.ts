import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import type { Router } from '../router/router.ts';
import { ParseWorkerClient } from '../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { createKaynakIstemcisi, type KaynakIstemcisi } from './kaynak/client.ts';

/** What all work on legislation shares. */
export interface MevzuatRuntime {
  deps: ServiceDeps;
  /** Outside connections are on. */
  agAcik(): boolean;
  istemci: KaynakIstemcisi;
  /** Reads the files of the sources. */
  worker: ParseWorkerClient;
  /** A sentence for the user; what he can't use goes to the log. */
  hataMetni(error: unknown): string;
  /** null when cancelled. */
  pickFolder(title: string): Promise<string | null>;
}

/** What stands in for the outside sources, and for the user at a dialog. */
export interface MevzuatTestHooks {
  /** Answers every request, whether or not the program may use the network. */
  fetchImpl?: typeof fetch | undefined;
  /** Used once. */
  nextPickedFolder?: string | null;
}

const hooks = new WeakMap<Router, MevzuatTestHooks>();

/** Adds to the hooks that are set; they take effect at once. */
export function setMevzuatTestHooks(router: Router, given: MevzuatTestHooks): void {
  hooks.set(router, { ...hooks.get(router), ...given });
}

const UNEXPECTED =
  'Beklenmeyen bir hata oldu; ayrıntı günlük dosyasına yazıldı. Biraz sonra yeniden deneyin.';

export function createMevzuatRuntime(router: Router, deps: ServiceDeps): MevzuatRuntime {
  const network = () => {
    const { networkEnabled, fetchImpl } = deps.yonetim.platform;
    const standIn = hooks.get(router)?.fetchImpl;
    return { enabled: networkEnabled || standIn !== undefined, fetchImpl: standIn ?? fetchImpl };
  };
  return {
    deps,
    agAcik: () => network().enabled,
    istemci: createKaynakIstemcisi(network),
    worker: new ParseWorkerClient(deps.logger),
    hataMetni: (error) =>
      kullaniciIletisi(error, UNEXPECTED, { gunluk: (line) => deps.logger.warn(line), baglam: 'Mevzuat' }),
    async pickFolder(title) {
      const picked = hooks.get(router)?.nextPickedFolder;
      setMevzuatTestHooks(router, { nextPickedFolder: null });
      return picked ?? deps.pickFolder({ title });
    },
  };
}
