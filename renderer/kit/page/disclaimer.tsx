/*
 * Splits a notice at its first clause and shows it as a muted, foldable note.
 */
import { ShieldCheckIcon } from 'lucide-react';
import { UYUM_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { CollapsibleNote } from './collapsible-note.tsx';
import { splitNoteText } from './note-text.ts';

/** What a result is not: one line, the rest on demand. */
export function Disclaimer({ text = UYUM_DISCLAIMER }: { text?: string }) {
  // A text with no clause to split at gives an empty `detail`, and the note then has no button.
  const { summary, detail } = splitNoteText(text);
  return (
    <CollapsibleNote
      summary={summary}
      title={text}
      icon={ShieldCheckIcon}
      iconClassName="text-muted"
      className="border-transparent bg-transparent px-0 text-muted text-xs"
    >
      {detail}
    </CollapsibleNote>
  );
}
