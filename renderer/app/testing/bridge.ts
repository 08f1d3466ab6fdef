/*
 * Puts a fake window.zv in place for tests: invoke forwards calls to the given dispatch, on
 * gathers listeners by event name, and the returned emit calls them synchronously.
 */
import type { CallContext, IpcResult } from '#shared/contracts/result.ts';

type Dispatch = (name: string, payload: unknown, context?: CallContext) => Promise<IpcResult>;

/** Stands in for the desktop shell in a test: calls go to `dispatch`, often that of `testCore().router`. */
export function connectPage(dispatch: Dispatch) {
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  Object.assign(window, {
    zv: {
      invoke: (name: string, payload: unknown = {}, context?: CallContext) =>
        dispatch(name, payload, context),
      on(event: string, listener: (payload: unknown) => void) {
        const known = listeners.get(event) ?? new Set();
        // add returns the Set itself, so new and known Sets are stored alike. A function
        // registered twice for an event is held once, and one unsubscribe removes it.
        listeners.set(event, known.add(listener));
        return () => known.delete(listener);
      },
    } satisfies Window['zv'],
  });
  return {
    emit(event: string, payload: unknown) {
      for (const listener of listeners.get(event) ?? []) listener(payload);
    },
  };
}
