const opened: (() => unknown)[] = [];

/** An open database stays in memory for as long as its process runs, and one process tests many files. */
export const closeAfterFile = (close: () => unknown): void => void opened.push(close);

export async function closeOpened(): Promise<void> {
  for (const close of opened.splice(0).reverse()) await close();
}
