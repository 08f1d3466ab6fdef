import { z } from 'zod';
import { isPermission, PERMISSION_LABELS } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { InputOf, ProcedureContract, ResultOf } from '#shared/contracts/define.ts';
import { contracts } from '#shared/contracts/registry.ts';
import type { IpcResult } from '#shared/contracts/result.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type DatabaseHandle, withTransaction } from '../db/connection.ts';
import type { Logger } from '../log/logger.ts';
import { createContext, type HandlerContext } from './context.ts';

/** Runs inside the transaction and never waits. */
type Handler<C extends ProcedureContract, Prepared> = (
  input: InputOf<C>,
  ctx: HandlerContext,
  prepared: Prepared,
) => ResultOf<C>;

interface Steps<C extends ProcedureContract, Prepared> {
  /** Awaited before the transaction: dialogs, files, network, workers. */
  prepare?(input: InputOf<C>, ctx: HandlerContext): Promise<Prepared>;
  /** Awaited after the commit; its value replaces the answer. */
  finish?(input: InputOf<C>, ctx: HandlerContext, output: z.output<C['output']>): Promise<ResultOf<C>>;
}

interface Registration {
  contract: ProcedureContract;
  handler: Handler<ProcedureContract, unknown>;
  steps: Steps<ProcedureContract, unknown>;
}

export interface RouterOptions {
  database: DatabaseHandle;
  sessions: { current(): SessionUser | null };
  logger: Logger;
  clock?: () => Date;
  emit?: (event: string, payload: Record<string, unknown>) => void;
}

/** The only way from the window into the services: one contract, one handler, one pipeline for every call. */
export class Router {
  readonly #options: RouterOptions;
  readonly #registrations = new Map<string, Registration>();

  constructor(options: RouterOptions) {
    this.#options = options;
  }

  handle<C extends ProcedureContract, Prepared = undefined>(
    contract: C,
    handler: Handler<C, Prepared>,
    steps: Steps<C, Prepared> = {},
  ): void {
    if (this.#registrations.has(contract.name)) throw new Error(`IPC ucu iki kez bağlandı: ${contract.name}`);
    // The map forgets the types that this signature has just checked.
    this.#registrations.set(contract.name, { contract, handler, steps } as unknown as Registration);
  }

  unhandledContracts(): string[] {
    return Object.keys(contracts).filter((name) => !this.#registrations.has(name));
  }

  async dispatch(name: unknown, payload?: unknown): Promise<IpcResult> {
    try {
      return { ok: true, data: await this.#execute(name, payload) };
    } catch (error) {
      return { ok: false, error: this.#mapError(error, String(name)).toShape() };
    }
  }

  async #execute(name: unknown, payload: unknown): Promise<unknown> {
    if (typeof name !== 'string') throw new ZvError('DOGRULAMA', 'İşlem adı geçersiz.');
    const registration = this.#registrations.get(name);
    if (!registration) throw new ZvError('BULUNAMADI');
    const { contract, handler, steps } = registration;
    const user = this.#options.sessions.current();
    if (contract.permission !== 'public' && !user) throw new ZvError('OTURUM_YOK');
    const input = contract.input.parse(payload ?? {});
    this.#assertPermission(contract, user);

    const { database, logger, clock, emit } = this.#options;
    const queue: (() => void)[] = [];
    const ctx = createContext({
      handle: database,
      user,
      nowDate: clock?.() ?? new Date(),
      logger,
      afterCommit: (step) => queue.push(step),
      emit: emit ?? (() => {}),
    });
    const prepared = await steps.prepare?.(input, ctx);
    const output = withTransaction(database, () => contract.output.parse(handler(input, ctx, prepared)));
    for (const step of queue) step();
    return steps.finish ? contract.output.parse(await steps.finish(input, ctx, output)) : output;
  }

  #assertPermission({ permission }: ProcedureContract, user: SessionUser | null): void {
    if (!isPermission(permission) || !user) return;
    if (user.role === 'sahip' || user.permissions.includes(permission)) return;
    throw new ZvError('YETKI_YOK', `Bu işlem için '${PERMISSION_LABELS[permission]}' yetkisi gerekir.`, {
      permission,
    });
  }

  #mapError(error: unknown, name: string): ZvError {
    if (error instanceof ZvError) return error;
    if (error instanceof z.ZodError) {
      const issues = error.issues.map(({ path, message }) => ({ path: path.join('.'), message }));
      return new ZvError('DOGRULAMA', null, { issues });
    }
    this.#options.logger.error(`IPC çağrısı başarısız: ${name}`, error);
    return new ZvError('IC_HATA');
  }
}
