import { parseInline, type ReleaseNoteBlock } from './release-notes.ts';

export function Inline({ text }: { text: string }) {
  return parseInline(text).map((segment, index) => {
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a fixed text keep their places
    if (segment.bold) return <strong key={index}>{segment.text}</strong>;
    if (!segment.code) return segment.text;
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a fixed text keep their places
      <code key={index} className="rounded-sm bg-hover px-1 py-0.5 text-sm">
        {segment.text}
      </code>
    );
  });
}

/** The paragraphs first, then one list of all items. */
export function ReleaseNoteBlocks({ blocks }: { blocks: readonly ReleaseNoteBlock[] }) {
  const textsOf = (type: ReleaseNoteBlock['type']) => blocks.filter((block) => block.type === type);
  const items = textsOf('item');
  return (
    <div className="grid max-w-prose gap-2">
      {textsOf('paragraph').map(({ text }) => (
        <p key={text}>
          <Inline text={text} />
        </p>
      ))}
      {items.length > 0 && (
        <ul className="grid list-disc gap-1 pl-5 marker:text-muted">
          {items.map(({ text }) => (
            <li key={text}>
              <Inline text={text} />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
