import { randomUUID } from 'node:crypto';
import { ZvError } from '#shared/errors/zv-error.ts';

const LIFETIME_MS = 60 * 60_000;

interface Choice<Value> {
  value: Value;
  owner: unknown;
  expiresAt: number;
}

/**
 * Keeps what a user chose in a dialog while he goes on to the next step. The window only gets a token, so that no path
 * travels through it; the token ends with the session.
 */
export class UserChoices<Value> {
  readonly #sessionIdentity: () => unknown;
  readonly #clock: () => Date;
  readonly #onDropped: (value: Value) => void;
  readonly #expired: string;
  readonly #choices = new Map<string, Choice<Value>>();

  constructor(
    sessionIdentity: () => unknown,
    clock: () => Date,
    {
      onDropped = () => {},
      expired = 'Seçiminizin süresi doldu. Dosyayı yeniden seçin.',
    }: { onDropped?: (value: Value) => void; expired?: string } = {},
  ) {
    this.#sessionIdentity = sessionIdentity;
    this.#clock = clock;
    this.#onDropped = onDropped;
    this.#expired = expired;
  }

  add(value: Value): string {
    this.#dropEnded();
    const token = randomUUID();
    const expiresAt = this.#clock().getTime() + LIFETIME_MS;
    this.#choices.set(token, { value, owner: this.#sessionIdentity(), expiresAt });
    return token;
  }

  get(token: string): Value {
    this.#dropEnded();
    const choice = this.#choices.get(token);
    if (!choice) throw new ZvError('DOGRULAMA', this.#expired);
    return choice.value;
  }

  /** Gives the choice away: nobody can name it again, and its new owner cleans up. */
  take(token: string): Value {
    const value = this.get(token);
    this.#choices.delete(token);
    return value;
  }

  #dropEnded(): void {
    const [now, owner] = [this.#clock().getTime(), this.#sessionIdentity()];
    for (const [token, choice] of this.#choices) {
      if (choice.expiresAt > now && choice.owner === owner) continue;
      this.#choices.delete(token);
      this.#onDropped(choice.value);
    }
  }
}
