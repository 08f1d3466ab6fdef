/*
 * Turns uncaught exceptions, console errors and the browser's own error log into plain texts for
 * listeners. The constructor subscribes at once, and texts are kept back until listen() adds the
 * first listener.
 */
import type { Session } from '../engine/connection.ts';
import { toProgram } from './requests.ts';

/** Collects what goes wrong in a page, also before anybody listens. */
export class PageErrors {
  readonly #listeners: ((text: string) => void)[] = [];
  readonly #early: string[] = [];

  constructor(session: Session) {
    session.on('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception } }) =>
      this.#tell(exception?.description ?? text),
    );
    session.on('Runtime.consoleAPICalled', ({ type, args }) => {
      if (type === 'error')
        this.#tell(args.map(({ value, description }) => description ?? String(value)).join(' '));
    });
    session.on('Log.entryAdded', ({ entry: { level, text, url } }) => {
      if (level === 'error') this.#tell(toProgram(url ? `${text} (${url})` : text));
    });
  }

  #tell(text: string): void {
    if (!this.#listeners.length) this.#early.push(text);
    for (const listener of this.#listeners) listener(text);
  }

  /**
   * splice(0) empties the list as it hands it over, so the first listener gets the early texts and
   * a second one only later ones.
   */
  listen(listener: (text: string) => void): void {
    this.#listeners.push(listener);
    for (const text of this.#early.splice(0)) listener(text);
  }
}
