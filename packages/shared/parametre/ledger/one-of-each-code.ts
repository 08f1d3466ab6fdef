interface Version {
  code: string;
  status: string;
}

/** The version in force of each code; of a code that has none today, its latest. Versions come newest first. */
export const oneOfEachCode = <Item extends Version>(
  versions: readonly Item[],
  isCurrent: (version: Item) => boolean,
): Item[] =>
  [...Map.groupBy(versions, ({ code }) => code).values()].flatMap(
    (ofCode) =>
      ofCode.find(isCurrent) ?? ofCode.find(({ status }) => status !== 'pasif') ?? ofCode.slice(0, 1),
  );
