import { useEffect, useSyncExternalStore } from 'react';

/** The ticked rows of one table. They live outside it, so that a tick redraws a box and not the table. */
export class SelectionStore {
  readonly #ids = new Set<string>();
  readonly #listeners = new Set<() => void>();
  #version = 0;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  /** Grows with every change. */
  readonly getVersion = (): number => this.#version;

  get size(): number {
    return this.#ids.size;
  }

  has(id: string): boolean {
    return this.#ids.has(id);
  }

  toArray(): string[] {
    return [...this.#ids];
  }

  toggle(id: string): void {
    this.setMany([id], !this.has(id));
  }

  setMany(ids: readonly string[], on: boolean): void {
    for (const id of ids) {
      if (on) this.#ids.add(id);
      else this.#ids.delete(id);
    }
    this.#notify();
  }

  clear(): void {
    if (this.size) this.setMany(this.toArray(), false);
  }

  /** Drops all other ids. */
  retain(visibleIds: readonly string[]): void {
    const visible = new Set(visibleIds);
    const gone = this.toArray().filter((id) => !visible.has(id));
    if (gone.length) this.setMany(gone, false);
  }

  #notify(): void {
    this.#version++;
    for (const listener of this.#listeners) listener();
  }
}

/** Draws the caller again whenever the selection changes. */
export const useSelectionVersion = (store: SelectionStore): number =>
  useSyncExternalStore(store.subscribe, store.getVersion);

export const useSelected = (store: SelectionStore, id: string): boolean =>
  useSyncExternalStore(store.subscribe, () => store.has(id));

/** The ticked ones of these rows, in their order. What isn't among them any more is let go; while they load, nothing is. */
export function useTicked(store: SelectionStore, ids: readonly string[] | undefined): string[] {
  useSelectionVersion(store);
  useEffect(() => {
    if (ids) store.retain(ids);
  }, [store, ids]);
  return ids?.filter((id) => store.has(id)) ?? [];
}
