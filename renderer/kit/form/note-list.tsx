import { BulletList } from '../fields/bullet-list.tsx';
import type { NoticeTone } from '../page/notice-look.ts';
import { Notice } from './notice.tsx';

interface Props {
  notes: readonly string[];
  tone?: NoticeTone;
}

/** What a result is to be read with; nothing when there is nothing to say. */
export function NoteList({ notes, tone }: Props) {
  if (!notes.length) return null;
  return (
    <Notice tone={tone}>
      <BulletList items={notes} emptyText="" />
    </Notice>
  );
}
