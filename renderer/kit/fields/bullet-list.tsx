/**
 * Shows plain texts as a bulleted list in the order given, or a muted line in its place when there
 * are none.
 */
interface Props {
  items: readonly string[];
  emptyText: string;
}

export function BulletList({ items, emptyText }: Props) {
  if (!items.length) return <p className="text-muted">{emptyText}</p>;
  return (
    <ul className="grid list-disc gap-1 pl-5 marker:text-muted">
      {items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a text may stand twice
        <li key={index}>{item}</li>
      ))}
    </ul>
  );
}
