import { z } from 'zod';

const noteList = z.array(
  z.object({ version: z.string().nullish().catch(null), note: z.string().nullish().catch(null) }),
);

/** The notes of a release as one text: the feed has them as a text or as a list by version. */
export function normalizeReleaseNotes(notes: unknown): string | null {
  const text =
    typeof notes === 'string' ? notes : (noteList.safeParse(notes).data ?? []).flatMap(noteOf).join('\n\n');
  return text.replaceAll('\r\n', '\n').trim() || null;
}

function noteOf({ version, note }: z.output<typeof noteList>[number]): string[] {
  const text = note?.trim();
  if (!text) return [];
  return [version ? `## ${version}\n\n${text}` : text];
}
