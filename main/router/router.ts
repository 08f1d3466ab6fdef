import { z } from 'zod';
import { MODULE_LABELS, type ModuleId } from '#shared/access/modules.ts';
import { isPermission, PERMISSION_LABELS } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { InputOf, ProcedureContract, ResultOf } from '#shared/contracts/define.ts';
import type { CallContext, IpcResult } from '#shared/contracts/result.ts';
import { TANIMSIZ_ISLEM_MESAJI, ZvError } from '#shared/errors/zv-error.ts';
import { appendAudit, defaultAuditPayload } from '../db/audit/log.ts';
import { type DatabaseHandle, withTransaction, writesClosedReason } from '../db/connection.ts';
import { isDamage } from '../db/sqlite-error.ts';
import { kuyrukOf } from '../runtime/data-changed.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { settledWithin } from '../runtime/settled-within.ts';
import type { SessionManager } from '../security/session-manager.ts';
import { AfterCommitQueue } from './after-commit.ts';
import { companyOfCall, companyOfPeriod, targetCompanyIds } from './call-targets.ts';
import {
  type AuditRequest,
  createContext,
  type Emit,
  type HandlerContext,
  holdsPermission,
  scopeOf,
} from './context.ts';
import { mapError } from './map-error.ts';
import type { ReadAside } from './read-aside.ts';
import { isTemporaryCall, runTemporaryCall, type TemporaryCompany } from './temporary-call.ts';

const LOCKED_MESSAGE = 'Oturum kilitli. Devam etmek için parolanızla kilidi açın.';

const REPAIRED_MESSAGE =
  'Veri dosyasındaki bozulma onarıldı, kayıtlarınız tam. Yapmak istediğiniz işlemi yeniden deneyin.';

/** Runs inside the transaction and never waits. */
export type Handler<C extends ProcedureContract, Prepared = undefined> = (
  input: InputOf<C>,
  ctx: HandlerContext,
  prepared: Prepared,
) => ResultOf<C>;

export interface Steps<C extends ProcedureContract, Prepared = undefined> {
  /**
   * A read of all companies, which takes a large office long: another thread may answer it there (`main/start/reading`),
   * when the call names no company. So its handler uses nothing but the database, the user and the clock.
   */
  aside?: boolean;
  /** Awaited before the transaction: dialogs, files, network, workers. */
  prepare?(input: InputOf<C>, ctx: HandlerContext): Promise<Prepared>;
  /** Lets go of what `prepare` holds, once the transaction has ended in whatever way. */
  release?(prepared: Prepared): void;
  /** Awaited after the commit; its value replaces the answer. */
  finish?(input: InputOf<C>, ctx: HandlerContext, output: z.output<C['output']>): Promise<ResultOf<C>>;
}

/** Refuses a write by raising a `ZvError`. */
export type MutationGuard = (contract: ProcedureContract, input: unknown, ctx: HandlerContext) => void;

interface Registration {
  contract: ProcedureContract;
  handler: Handler<ProcedureContract, unknown>;
  steps: Steps<ProcedureContract, unknown>;
}

export interface RouterOptions {
  database: DatabaseHandle;
  sessions: SessionManager;
  logger: Logger;
  clock: () => Date;
  emit: Emit;
  gecici?: TemporaryCompany;
  readAside?: ReadAside;
  /** Tells whether it has made a damaged data file whole again. */
  repairData?: () => Promise<boolean>;
  /** Adds the operations that weren't there from the start; every call waits for them, but those marked `atStart`. */
  loadServices?: () => Promise<void>;
}

/** The only way from the window into the services: one contract, one handler, one pipeline for every call. */
export class Router {
  readonly #options: RouterOptions;
  readonly #registrations = new Map<string, Registration>();
  readonly #mutationGuards: MutationGuard[] = [];
  readonly #running = new Set<Promise<IpcResult>>();

  constructor(options: RouterOptions) {
    this.#options = options;
  }

  /** Binds the one handler of an operation. */
  handle<C extends ProcedureContract, Prepared = undefined>(
    contract: C,
    handler: Handler<C, Prepared>,
    steps: Steps<C, Prepared> = {},
  ): void {
    if (this.#registrations.has(contract.name)) throw new Error(`IPC ucu iki kez bağlandı: ${contract.name}`);
    // The map forgets the types that this signature has just checked.
    this.#registrations.set(contract.name, { contract, handler, steps } as unknown as Registration);
  }

  handles(name: string): boolean {
    return this.#registrations.has(name);
  }

  /** Guards see every write, in the order in which they were added. */
  addMutationGuard(guard: MutationGuard): void {
    this.#mutationGuards.push(guard);
  }

  /** The module list decides for every role, the owner's included. */
  assertModuleOpen(module: ModuleId, user: SessionUser): void {
    if (!user.modules.includes(module))
      throw new ZvError('YETKI_YOK', `${MODULE_LABELS[module]} modülü kullanıcınız için açık değil.`, {
        module,
      });
  }

  /** For an operation that does another's reading: gives the other's input, after the checks of a call to it. */
  admit<C extends ProcedureContract>(contract: C, payload: unknown, ctx: HandlerContext): InputOf<C> {
    const user = ctx.requireUser();
    if (contract.module) this.assertModuleOpen(contract.module, user);
    assertPermission(contract, user);
    const input = z.parse<C['input']>(contract.input, payload);
    assertNamedCompanies(contract, input, ctx);
    return input;
  }

  /** Has another thread answer, if the office is large; null when the caller is to read by himself. */
  async readAside<C extends ProcedureContract>(
    contract: C,
    payload: unknown,
    { handle, user, nowDate: now }: HandlerContext,
  ): Promise<{ output: z.output<C['output']> } | null> {
    const { database, readAside } = this.#options;
    if (handle !== database || !user || !readAside) return null;
    // The other thread has checked its answer against the same contract.
    return readAside({ name: contract.name, payload, user, now }) as Promise<{
      output: z.output<C['output']>;
    } | null>;
  }

  /** What a service binds a short-lived choice of the signed-in user to. */
  sessionIdentity(): unknown {
    return this.#options.sessions.identity();
  }

  /** Waits for running calls, at most that long. */
  drain(limitMs: number): Promise<boolean> {
    return settledWithin(this.#running, limitMs);
  }

  /** Answers every call, also a failing one, with an envelope. */
  async dispatch(name: unknown, payload?: unknown, context?: CallContext): Promise<IpcResult> {
    const answer = this.#answer(name, payload, context);
    this.#running.add(answer);
    try {
      return await answer;
    } finally {
      this.#running.delete(answer);
    }
  }

  async #answer(name: unknown, payload?: unknown, context?: CallContext): Promise<IpcResult> {
    try {
      return { ok: true, data: await this.#executeRepaired(name, payload, context) };
    } catch (error) {
      return { ok: false, error: mapError(error, String(name), this.#options).toShape() };
    }
  }

  /** A damaged data file that can be repaired holds a read up, no more; a write may have done half of its work. */
  async #executeRepaired(name: unknown, payload?: unknown, context?: CallContext): Promise<unknown> {
    try {
      return await this.execute(name, payload, context);
    } catch (error) {
      if (!isDamage(error) || !(await this.#options.repairData?.())) throw error;
      if (this.#registrations.get(String(name))?.contract.audit)
        throw new ZvError('DOGRULAMA', REPAIRED_MESSAGE);
      return this.execute(name, payload, context);
    }
  }

  async execute(name: unknown, payload?: unknown, context?: CallContext): Promise<unknown> {
    const registration = await this.#registrationOf(name);
    const { contract } = registration;
    const { database, sessions, gecici } = this.#options;
    const user = sessions.current();
    this.#assertSession(contract, user, context);
    const input = contract.input.parse(payload ?? {});
    assertPermission(contract, user);
    const runOn = (handle: DatabaseHandle) => this.#executeOn(handle, registration, { payload, input }, user);
    return isTemporaryCall(contract, input, context)
      ? runTemporaryCall(gecici, user?.id, companyOfCall(contract, input), runOn)
      : runOn(database);
  }

  async #registrationOf(name: unknown): Promise<Registration> {
    if (typeof name !== 'string') throw new ZvError('DOGRULAMA', 'İşlem adı geçersiz.');
    if (!this.#registrations.get(name)?.contract.atStart) await this.#options.loadServices?.();
    const registration = this.#registrations.get(name);
    if (registration) return registration;
    this.#options.logger.warn(`Tanımsız işlem çağrıldı: ${name}`);
    throw new ZvError('BULUNAMADI', TANIMSIZ_ISLEM_MESAJI);
  }

  #assertSession(contract: ProcedureContract, user: SessionUser | null, context?: CallContext): void {
    if (contract.permission === 'public') return;
    if (!user) throw new ZvError('OTURUM_YOK');
    const { sessions } = this.#options;
    // Only who had the session open knows its identity.
    const begunBefore = context?.work !== undefined && context.work === sessions.identity();
    if (sessions.isLocked() && !contract.allowWhenLocked && !begunBefore)
      throw new ZvError('OTURUM_YOK', LOCKED_MESSAGE, { locked: true });
  }

  async #executeOn(
    handle: DatabaseHandle,
    { contract, handler, steps }: Registration,
    { payload, input }: { payload: unknown; input: unknown },
    user: SessionUser | null,
  ): Promise<unknown> {
    const { database, sessions, logger, clock, emit } = this.#options;
    if (contract.module && user) this.assertModuleOpen(contract.module, user);
    const auditRequests: AuditRequest[] = [];
    const queue = new AfterCommitQueue(contract.name, logger);
    const ctx = createContext({
      handle,
      user,
      // The temporary database holds one company only, and its user owns it.
      scope: handle === database ? scopeOf(user) : { all: true, ids: new Set() },
      sessions,
      nowDate: clock(),
      logger,
      auditRequests,
      queue,
      emit,
    });
    if (user) assertNamedCompanies(contract, input, ctx);
    if (contract.audit) assertWritesOpen(handle);
    if (steps.aside && !companyOfCall(contract, input)) {
      const answer = await this.readAside(contract, payload, ctx);
      if (answer) return answer.output;
    }

    const prepared = await steps.prepare?.(input, ctx);
    const write = () => {
      if (contract.audit) this.#assertMayWrite(contract, input, ctx);
      const result = handler(input, ctx, prepared);
      if (contract.audit) writeAudit(contract, input, ctx, auditRequests);
      return this.#checkedOutput(contract, result, 'Sonuç sözleşmeye uymuyor');
    };
    let output: unknown;
    try {
      output = withTransaction(handle, write);
    } finally {
      steps.release?.(prepared);
    }
    queue.runAll();
    await queue.runAwaited();
    if (contract.audit) reviewDerived(contract, input, ctx, auditRequests);
    if (!steps.finish) return output;
    const finished = await steps.finish(input, ctx, output);
    return this.#checkedOutput(contract, finished, 'Tamamlama sonucu sözleşmeye uymuyor');
  }

  #assertMayWrite(contract: ProcedureContract, input: unknown, ctx: HandlerContext): void {
    const target = contract.period?.(input);
    if (target) ctx.assertMonthOpen(target.companyId, target.date);
    for (const guard of this.#mutationGuards) guard(contract, input, ctx);
  }

  #checkedOutput({ name, output }: ProcedureContract, result: unknown, complaint: string): unknown {
    const checked = output.safeParse(result);
    if (checked.success) return checked.data;
    this.#options.logger.error(`${complaint}: ${name}`, checked.error.issues);
    throw new ZvError('IC_HATA');
  }
}

function assertPermission({ permission }: ProcedureContract, user: SessionUser | null): void {
  if (!isPermission(permission) || !user || holdsPermission(user, permission)) return;
  throw new ZvError('YETKI_YOK', `Bu işlem için '${PERMISSION_LABELS[permission]}' yetkisi gerekir.`, {
    permission,
  });
}

function assertNamedCompanies(contract: ProcedureContract, input: unknown, ctx: HandlerContext): void {
  const named = [companyOfCall(contract, input), companyOfPeriod(contract, input, ctx.db)];
  for (const companyId of named) if (companyId) ctx.assertCompanyAccess(companyId);
}

/** Whatever was written, something may be derived from it: of the companies that the call names, else of all. */
function reviewDerived(
  contract: ProcedureContract,
  input: unknown,
  { db }: HandlerContext,
  requests: readonly AuditRequest[],
): void {
  const queue = kuyrukOf(db);
  if (!queue?.gozdenGecir) return;
  const named = [companyOfCall(contract, input), companyOfPeriod(contract, input, db)];
  const companyIds = new Set(
    [...named, ...requests.map(({ companyId }) => companyId)].flatMap((id) => id || []),
  );
  for (const companyId of companyIds) queue.gozdenGecir(companyId);
  // Who may only read changes nothing but his own account.
  const { permission } = contract;
  if (!companyIds.size && isPermission(permission) && permission !== 'read') queue.gozdenGecir(null);
}

function assertWritesOpen(handle: DatabaseHandle): void {
  const reason = writesClosedReason(handle);
  if (reason) throw new ZvError('DOGRULAMA', reason, { yazmaKapali: true });
}

/** Writes the rows that the call asked for; without any, one that tells what was sent. */
function writeAudit(
  contract: ProcedureContract,
  input: unknown,
  { db, repo }: HandlerContext,
  requests: readonly AuditRequest[],
): void {
  const { name, auditFields } = contract;
  const { userId, username, now: at } = repo;
  const rows: readonly AuditRequest[] = requests.length
    ? requests
    : [
        {
          // A row without a company is shown to all.
          companyId: targetCompanyIds(contract, input, db)[0],
          after: defaultAuditPayload(input, auditFields),
        },
      ];
  for (const row of rows)
    if (!row.withoutRow) appendAudit(db, { userId, username, action: name, ...row, at });
}
