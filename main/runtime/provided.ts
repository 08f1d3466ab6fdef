/**
 * What a domain needs of one above it: the lower one says what it calls, the upper one's service provides it when it
 * registers. So imports run one way only.
 */
export interface Provided<Functions> {
  provide(functions: Functions): void;
  get(): Functions;
}

export function provided<Functions>(what: string): Provided<Functions> {
  let given: Functions | undefined;
  return {
    provide(functions) {
      given = functions;
    },
    get() {
      if (!given) throw new Error(`Henüz sağlanmadı: ${what}`);
      return given;
    },
  };
}
