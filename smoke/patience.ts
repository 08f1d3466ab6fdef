/** Only a fault takes this long, however busy the machine is: each wait ends as soon as what it waits for is there. */
export const PATIENCE_MS = 60_000;
