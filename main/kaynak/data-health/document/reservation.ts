import { existsSync } from 'node:fs';
import { extname } from 'node:path';
import { ZvError } from '#shared/errors/zv-error.ts';
import { defined } from '#shared/money/defined.ts';
import type { OpenOptions } from '../../../files/dialogs.ts';
import type { ServiceDeps } from '../../../service-deps.ts';

const MS_PER_MINUTE = 60_000;
export const ON_SECIM_DAKIKA = defined(
  15,
  'Teknik sınır: seçilen belge, türü bu süre içinde doğrulanırsa yeniden sorulmaz.',
  '2026-01-01',
);

interface Reserved {
  path: string;
  session: unknown;
  untilMs: number;
  /** The operation that opens files of the chosen type; none until a type is chosen. */
  akis: string | null;
}

/** Keeps the one document that was picked before its type was known, for the flow that will open it. */
export class DocumentReservation {
  readonly #sessionIdentity: () => unknown;
  readonly #clock: () => Date;
  #reserved: Reserved | null = null;

  constructor(sessionIdentity: () => unknown, clock: () => Date) {
    this.#sessionIdentity = sessionIdentity;
    this.#clock = clock;
  }

  reserve(path: string): void {
    const untilMs = this.#clock().getTime() + ON_SECIM_DAKIKA.value * MS_PER_MINUTE;
    this.#reserved = { path, session: this.#sessionIdentity(), untilMs, akis: null };
  }

  bind(akis: string): void {
    const reserved = this.#current();
    if (!reserved)
      throw new ZvError(
        'DOGRULAMA',
        'Seçilen dosya artık hazır değil (süresi doldu ya da oturum değişti). Dosyayı yeniden seçin.',
      );
    this.#reserved = { ...reserved, akis };
  }

  release(): void {
    this.#reserved = null;
  }

  /** Hands the document over, once, to the dialog of the flow to which it is bound. */
  take({ akis, filters }: OpenOptions): string | null {
    const reserved = this.#current();
    if (!reserved?.akis || reserved.akis !== akis) return null;
    const own = extname(reserved.path).slice(1).toLowerCase();
    const accepted = filters.flatMap(({ extensions }) => extensions.map((one) => one.toLowerCase()));
    if (!accepted.includes(own) && !accepted.includes('*')) return null;
    this.release();
    return reserved.path;
  }

  #current(): Reserved | null {
    const reserved = this.#reserved;
    const stands =
      reserved &&
      this.#clock().getTime() <= reserved.untilMs &&
      reserved.session === this.#sessionIdentity() &&
      existsSync(reserved.path);
    if (!stands) this.release();
    return this.#reserved;
  }
}

/** Lets the reserved document answer the next file dialog of its flow. */
export function onSecimiBagla(deps: ServiceDeps, reservation: DocumentReservation): void {
  const { pickFile } = deps;
  deps.pickFile = async (options) => {
    const reserved = reservation.take(options);
    if (reserved)
      deps.logger.info('Belge yükle: ayrılan dosya seçilen türün akışına verildi.', { akis: options.akis });
    const path = reserved ?? (await pickFile(options));
    // It may turn out to be of another type, whose flow then gets it.
    if (path && options.akis) reservation.reserve(path);
    return path;
  };
}
