import { ZvError } from '#shared/errors/zv-error.ts';
import { newId } from '../../db/ids.ts';
import type { ReadList } from './read-list.ts';

/** What a list was picked for; it is given out for nothing else. */
interface Place {
  companyId: string;
  periodId?: string;
}

export interface PickedList extends ReadList, Place {
  token: string;
  userId: string;
}

interface Refusals {
  /** The token is unknown, or another user's. */
  ended: string;
  elsewhere: string;
}

/** The lists that wait in memory for their import: one for each user, whose next file takes its place. */
export class PickedLists {
  readonly #byUser = new Map<string, PickedList>();
  readonly #refusals: Refusals;

  constructor(refusals: Refusals) {
    this.#refusals = refusals;
  }

  open(list: Omit<PickedList, 'token'>): PickedList {
    const opened = { ...list, token: newId() };
    this.#byUser.set(list.userId, opened);
    return opened;
  }

  requireSession(token: string, { userId, companyId, periodId }: Place & { userId: string }): PickedList {
    const session = this.#byUser.get(userId);
    if (session?.token !== token) throw new ZvError('BULUNAMADI', this.#refusals.ended);
    if (session.companyId !== companyId || session.periodId !== periodId)
      throw new ZvError('DOGRULAMA', this.#refusals.elsewhere);
    return session;
  }

  close({ userId, token }: PickedList): void {
    if (this.#byUser.get(userId)?.token === token) this.#byUser.delete(userId);
  }
}
