import { runOutsideGeciciKimlik } from '../db/ids.ts';
import type { Logger } from '../runtime/log/logger.ts';

/** A step that waits for the commit. Nobody awaits it, but its failure reaches the log. It never makes ids of the temporary company. */
export type AfterCommitStep = () => void | Promise<void>;

/** What one call wants done once its transaction has committed, in the order in which it asked. */
export class AfterCommitQueue {
  readonly #steps: AfterCommitStep[] = [];
  readonly #awaited: (() => Promise<void>)[] = [];
  readonly #operation: string;
  readonly #logger: Logger;
  #committed = false;

  constructor(operation: string, logger: Logger) {
    this.#operation = operation;
    this.#logger = logger;
  }

  /** Queues the step; after the commit it runs at once. */
  add(step: AfterCommitStep): void {
    if (this.#committed) this.#run(step);
    else this.#steps.push(step);
  }

  /** Queues a step for which the call's answer waits. It still belongs to the call, also to one of the temporary company. */
  addAwaited(step: () => Promise<void>): void {
    this.#awaited.push(step);
  }

  /** After `runAll`. */
  async runAwaited(): Promise<void> {
    for (const step of this.#awaited) await step().catch((error) => this.#failed(error));
    this.#awaited.length = 0;
  }

  /** Runs the queue, with the steps that running ones add to it. */
  runAll(): void {
    for (const step of this.#steps) this.#run(step);
    this.#steps.length = 0;
    this.#committed = true;
  }

  #run(step: AfterCommitStep): void {
    const failed = (error: unknown) => this.#failed(error);
    try {
      runOutsideGeciciKimlik(step)?.catch(failed);
    } catch (error) {
      failed(error);
    }
  }

  #failed(error: unknown): void {
    this.#logger.error(`İşlem sonrası adım başarısız: ${this.#operation}`, error);
  }
}
