/*
 * Turns a folder of Markdown files into the sorted topics from which the booklet and its search
 * index are built. readTopics hands each file to parseTopic, which takes the head off, cuts the
 * body at its second-level headings and makes both plain text and HTML of the pieces. A file
 * without a title or a known chapter stops the whole read with an error.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { Marked, type Token } from 'marked';
import { foldChars } from '#shared/text/folding.ts';
import { MENU_GROUPS } from '#shared/yonetim/interface/menu.ts';

/** The booklet's parts, in reading order: getting started, then the groups of the menu. */
export const CHAPTERS: readonly string[] = ['Başlangıç', ...MENU_GROUPS.map(({ title }) => title)];

export interface Section {
  id: string;
  title: string;
  /**
   * Words without markup, for searching. A topic's own text covers what stands before its first
   * "##"; the rest is in its parts.
   */
  text: string;
  html: string;
}

/** One topic: what a file under `renderer/yardim/konular` says, with a part for each "##" heading. */
export interface Topic extends Section {
  chapter: string;
  order: number;
  /** The screen whose "?" button opens the topic. */
  route?: string;
  parts: Section[];
}

/**
 * Runs of other characters become one hyphen, and a hyphen at either end goes: after folding, "a /
 * b?" turns into "a-b-" and then "a-b".
 */
const slug = (text: string) =>
  foldChars(text)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

/** "ekran: /yonetim/sirketler" and the like, between two "---" lines at the head of the file. */
function readHead(source: string): { head: Map<string, string>; body: string } {
  // A file without such a head gives an empty head and body, which parseTopic then rejects for
  // want of a title.
  const [, lines = '', body = ''] = /^---\n([\s\S]*?)\n---\n([\s\S]*)$/.exec(source) ?? [];
  const entries = lines.split('\n').map((line): [string, string] => {
    // The value is joined again so that colons inside it survive.
    const [key = '', ...value] = line.split(':');
    return [key.trim(), value.join(':').trim()];
  });
  return { head: new Map(entries), body };
}

/**
 * Lists and tables keep their content in items and cells, not in tokens, so they need their own
 * branches.
 */
function plainText(tokens: readonly Token[]): string {
  return tokens
    .map((token) => {
      if ('tokens' in token && token.tokens) return plainText(token.tokens);
      if (token.type === 'list') return plainText(token.items);
      if (token.type === 'table') return plainText([...token.header, ...token.rows.flat()]);
      return 'text' in token && typeof token.text === 'string' ? token.text : '';
    })
    .join(' ')
    .replace(/\s+/g, ' ')
    .trim();
}

const markdown = new Marked({ gfm: true });

export function parseTopic(id: string, source: string): Topic {
  const { head, body } = readHead(source);
  const title = head.get('baslik');
  const chapter = CHAPTERS.find((known) => known === head.get('bolum'));
  if (!title || !chapter)
    throw new Error(`${id}.md: başında "baslik" ve şunlardan bir "bolum" gerekir: ${CHAPTERS.join(', ')}.`);

  const sections: { id: string; title: string; tokens: Token[] }[] = [{ id, title, tokens: [] }];
  for (const token of markdown.lexer(body)) {
    // The heading itself isn't pushed, since partHtml prints the title. The topic's id goes in
    // front, so equal headings in two files keep different ids.
    if (token.type === 'heading' && token.depth === 2)
      sections.push({ id: `${id}--${slug(token.text)}`, title: token.text, tokens: [] });
    else sections.at(-1)?.tokens.push(token);
  }
  const [intro, ...parts] = sections.map(({ tokens, ...section }) => ({
    ...section,
    text: plainText(tokens),
    html: markdown.parser(tokens),
  }));
  // A topic without "sira" gets 100 and so comes after lower numbers in its chapter.
  const order = Number(head.get('sira') ?? 100);
  return { id, title, text: '', html: '', ...intro, chapter, order, route: head.get('ekran'), parts };
}

/** Every topic of the folder in the order of the booklet. */
export function readTopics(folder: string): Topic[] {
  const topics = readdirSync(folder)
    .filter((name) => name.endsWith('.md'))
    .map((name) => parseTopic(basename(name, '.md'), readFileSync(join(folder, name), 'utf8')));
  const place = ({ chapter }: Topic) => CHAPTERS.indexOf(chapter);
  return topics.sort(
    (a, b) => place(a) - place(b) || a.order - b.order || a.title.localeCompare(b.title, 'tr'),
  );
}
