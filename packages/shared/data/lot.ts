/** Draws by lot, and the same again for the same seed: for lists and books that tests make up. */
export class Lot {
  #state: number;
  constructor(seed: number) {
    this.#state = (seed * 2_654_435_761 + 12_345) % 2_147_483_648;
    for (let round = 0; round < 5; round++) this.below(2);
  }
  below(limit: number): number {
    this.#state = (this.#state * 1_103_515_245 + 12_345) % 2_147_483_648;
    return Math.floor((this.#state / 2_147_483_648) * limit);
  }
  of<Item>(items: readonly [Item, ...Item[]]): Item {
    return items[this.below(items.length)] ?? items[0];
  }
  /** Once in so many draws. */
  once(times: number): boolean {
    return this.below(times) === 0;
  }
}
