import { isDeepStrictEqual } from 'node:util';
import type { Core } from '#main/start/core.ts';
import type { OperationInput, OperationName, OperationOutput } from '#shared/contracts/registry.ts';
import type { MainWindow, Shell } from '#shell/types.ts';
import { call } from '../call.ts';

/** What the run hands to each of its scenarios. */
export interface Stage {
  shell: Shell;
  window: MainWindow;
  core: Core;
  dataDir: string;
  /** The company "SMK". */
  companyId: string;
  /** The owner's, for a scenario that signs in again. It never enters a result. */
  password: string;
  appVersion: string;
  /** Grows while the window reports errors. */
  consoleErrors: readonly string[];
  /** Whatever error holds one of these was provoked by a scenario. */
  expectedErrors: string[];
}

export const unexpectedErrors = ({ expectedErrors }: Stage, errors: readonly string[]): string[] =>
  errors.filter((error) => !expectedErrors.some((text) => error.includes(text)));

/** One scenario at work: what it checks, what it measures and what it has to put right afterwards. */
export class Scene {
  readonly stage: Stage;
  /** Names the scenario's jobs and files: "wp166". */
  readonly shortName: string;
  readonly steps: Record<string, boolean> = {};
  readonly facts: Record<string, unknown> = {};
  readonly #undo: (() => unknown)[] = [];
  #jobs = 0;

  constructor(code: string, stage: Stage) {
    this.stage = stage;
    this.shortName = code.replace(/^smoke/, '').toLowerCase();
  }

  /** Passes when the scenario saw what was worked out by hand; otherwise both stand in the result. */
  check(name: string, seen: unknown, expected: unknown = true): boolean {
    const passed = isDeepStrictEqual(seen, expected);
    // A name that is used twice must not hide an earlier failure.
    this.steps[name] = passed && (this.steps[name] ?? true);
    if (!passed) this.facts[name] = { seen, expected };
    return passed;
  }

  /** Passes when what the user waits for comes; ends the scenario when it doesn't. */
  async shows(name: string, wanted: Promise<void>): Promise<void> {
    const before = this.steps[name] ?? true;
    this.steps[name] = false;
    await wanted;
    this.steps[name] = before;
  }

  call<Name extends OperationName>(name: Name, input: OperationInput<Name>): Promise<OperationOutput<Name>> {
    return call(this.stage.core, name, name, input);
  }

  jobId(work: string): string {
    return `smoke-${this.shortName}-${work}-${++this.#jobs}`;
  }

  /** The scenario makes the window report errors that hold this text. */
  expectError(text: string): void {
    this.stage.expectedErrors.push(text);
  }

  /** Runs when the scenario has ended, however it ended; the last one given runs first. */
  atEnd(undo: () => unknown): void {
    this.#undo.push(undo);
  }

  /** Undoes all that can be undone; what can't fails the scenario. */
  async tidyUp(): Promise<void> {
    for (const undo of this.#undo.splice(0).reverse())
      try {
        await undo();
      } catch (error) {
        this.facts.temizlikHatasi = messageOf(error);
        this.steps.temizlik = false;
      }
  }
}

export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
