import { setTimeout as sleep } from 'node:timers/promises';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import type { AciklamaUretici } from '#shared/mevzuat/aciklama/istek.ts';
import type { Router } from '../router/router.ts';
import { ParseWorkerClient } from '../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { createKaynakIstemcisi, type KaynakIstemcisi } from './kaynak/client.ts';

/** What all work on legislation shares. */
export interface MevzuatRuntime {
  /** Its `database` holds the legislation store: a call from the temporary company has another one. */
  deps: ServiceDeps;
  /** What stands in for the program's own ways at this moment. Never keep it. */
  kancalar(): MevzuatKancalari;
  /** Outside connections are on. */
  agAcik(): boolean;
  istemci: KaynakIstemcisi;
  /** Reads the files of the sources. */
  worker: ParseWorkerClient;
  /** A sentence for the user; what he can't use goes to the log. */
  hataMetni(error: unknown): string;
  /** Between two requests to a source. */
  bekle(ms: number): Promise<void>;
  /** null when cancelled. */
  pickFolder(title: string): Promise<string | null>;
}

/** Each may be set or taken away while the program runs. */
export interface MevzuatKancalari {
  /** Answers every request to the outside sources, whether or not the program may use the network. */
  fetchImpl?: typeof fetch | undefined;
  /** The user's answer to the next dialog. */
  nextPickedFolder?: string | null | undefined;
  /** false: analyses of the Gazette wait in their queue until somebody starts it. */
  analizOtomatikBasla?: boolean | undefined;
  /** Reads the text layer of a PDF. */
  pdfMetniCikar?: ((bytes: Uint8Array) => Promise<string>) | undefined;
  /** Reads a PDF whose pages are pictures. `guven` is from 0 to 100. */
  ocrYap?: ((bytes: Uint8Array) => Promise<{ metin: string; guven: number | null }>) | undefined;
  aciklamaUretici?: AciklamaUretici | undefined;
  /** Takes the mail drafts that would open in the user's mail program. */
  epostaAc?: ((link: string) => Promise<void>) | undefined;
  /** Takes the place of waiting between two requests. */
  bekle?: ((ms: number) => Promise<void>) | undefined;
}

const hooks = new WeakMap<Router, MevzuatKancalari>();

/** Adds to the hooks that are set; they take effect at once. */
export function setMevzuatKancalari(router: Router, given: MevzuatKancalari): void {
  hooks.set(router, { ...hooks.get(router), ...given });
}

const UNEXPECTED =
  'Beklenmeyen bir hata oldu; ayrıntı günlük dosyasına yazıldı. Biraz sonra yeniden deneyin.';

export function createMevzuatRuntime(router: Router, deps: ServiceDeps): MevzuatRuntime {
  const kancalar = () => hooks.get(router) ?? {};
  const network = () => {
    const { networkEnabled, fetchImpl } = deps.yonetim.platform;
    const standIn = kancalar().fetchImpl;
    return { enabled: networkEnabled || standIn !== undefined, fetchImpl: standIn ?? fetchImpl };
  };
  return {
    deps,
    kancalar,
    agAcik: () => network().enabled,
    istemci: createKaynakIstemcisi(network),
    worker: new ParseWorkerClient(deps.logger),
    hataMetni: (error) =>
      kullaniciIletisi(error, UNEXPECTED, { gunluk: (line) => deps.logger.warn(line), baglam: 'Mevzuat' }),
    bekle: (ms) => (kancalar().bekle ?? sleep)(ms),
    async pickFolder(title) {
      const picked = kancalar().nextPickedFolder;
      setMevzuatKancalari(router, { nextPickedFolder: null });
      return picked ?? deps.pickFolder({ title });
    },
  };
}
