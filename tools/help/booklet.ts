// node tools/help/booklet.ts: builds the user's booklet (page, PDF and search index) into resources/help.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import puppeteer from 'puppeteer-core';
import { build } from 'rolldown';
import { HELP_HTML_FILE, HELP_INDEX_FILE, HELP_PDF_FILE } from '#main/yonetim/help/booklet-folder.ts';
import { findBrowser } from '#shell/browser.ts';
import { readTopics, type Section, type Topic } from './topics.ts';

const ROOT = join(import.meta.dirname, '..', '..');
const TOPICS = join(ROOT, 'renderer', 'yardim', 'konular');
const OUTPUT = join(ROOT, 'resources', 'help');

/**
 * Replaces in a single pass, so the "&" of an inserted reference isn't escaped again: "A&B"
 * becomes "A&#38;B". The single quote stays as it is, so attributes holding escaped text must
 * stand in double quotes.
 */
const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

const chapterId = (chapter: string) => `bolum-${chapter}`;

/**
 * Map.groupBy keeps the order in which chapters first appear, so topics sorted by readTopics give
 * chapters in reading order.
 */
function byChapter(topics: readonly Topic[]): [string, Topic[]][] {
  return [...Map.groupBy(topics, ({ chapter }) => chapter)];
}

/** What the program's search reads, and where each screen's help stands. */
export function searchIndex(topics: readonly Topic[]) {
  // Picks the fields by name, so that a topic's html and parts don't end up in the index.
  const entry = ({ id, title, text }: Section, path: string, level: number) => ({
    id,
    title,
    path,
    text,
    level,
  });
  // The levels are 1 for a chapter, 2 for a topic and 3 for a part; a part's path reads "chapter ›
  // topic".
  const entries = byChapter(topics).flatMap(([chapter, members]) => [
    {
      id: chapterId(chapter),
      title: chapter,
      path: '',
      text: members.map(({ title }) => title).join(', '),
      level: 1,
    },
    ...members.flatMap((topic) => [
      entry(topic, chapter, 2),
      ...topic.parts.map((part) => entry(part, `${chapter} › ${topic.title}`, 3)),
    ]),
  ]);
  // Topics without a route add no pair. If two topics name the same route, the later one wins in
  // Object.fromEntries.
  const routes = topics.flatMap(({ id, route }): [string, string][] => (route ? [[route, id]] : []));
  const sections = entries.map(({ id, title, level }) => [id, { title, level }] as const);
  return { entries, map: { routes: Object.fromEntries(routes), sections: Object.fromEntries(sections) } };
}

const partHtml = ({ id, title, html }: Section) =>
  `<section id="${id}"><h3>${escapeHtml(title)}</h3>${html}</section>`;

/**
 * The page finds a screen's topic by data-ekran, so the attribute must hold the route exactly as
 * the program asks for it.
 */
function topicHtml({ id, title, html, route, parts, chapter }: Topic): string {
  const screen = route ? ` data-ekran="${route}"` : '';
  return `<article id="${id}"${screen}><p class="yer">${escapeHtml(chapter)}</p><h2>${escapeHtml(title)}</h2>${html}${parts.map(partHtml).join('')}</article>`;
}

function contentsHtml(topics: readonly Topic[]): string {
  const chapters = byChapter(topics).map(([chapter, members]) => {
    // The page compares this href with "#konu=" and the article's id to mark the current link, so
    // both places must change together.
    const links = members.map(({ id, title }) => `<li><a href="#konu=${id}">${escapeHtml(title)}</a></li>`);
    // The chapter's h1, the topics' h2 and the parts' h3 form the heading levels from which the
    // PDF outline is made.
    return `<li id="${chapterId(chapter)}"><h1>${escapeHtml(chapter)}</h1><ul>${links.join('')}</ul></li>`;
  });
  return `<nav aria-label="İçindekiler"><ul>${chapters.join('')}</ul></nav>`;
}

/**
 * Bundles page.ts with its imports into one script kept in memory, since the booklet has to work
 * as a single file without module loading.
 */
async function pageScript(): Promise<string> {
  const { output } = await build({
    input: join(import.meta.dirname, 'page.ts'),
    write: false,
    output: { format: 'iife', minify: true },
  });
  return output[0].code.trim();
}

export async function bookletHtml(topics: readonly Topic[]): Promise<string> {
  const style = readFileSync(join(import.meta.dirname, 'page.css'), 'utf8');
  return `<!doctype html>
<html lang="tr">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Zevra Kullanım Kitapçığı</title>
<style>${style}</style>
</head>
<body>
<header><p class="kapak">Zevra Kullanım Kitapçığı</p><input id="ara" type="search" placeholder="Kitapçıkta ara" aria-label="Kitapçıkta ara"></header>
${contentsHtml(topics)}
<main><p id="hits" role="status"></p>${topics.map(topicHtml).join('\n')}</main>
<script>${await pageScript()}</script>
</body>
</html>
`;
}

async function printPdf(html: string, pdf: string): Promise<void> {
  // Chromium refuses to start as root with its sandbox on. getuid doesn't exist on Windows, hence
  // the optional call.
  const printer = await puppeteer.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
  // The browser is closed even when loading or printing fails; otherwise its process would stay
  // behind.
  try {
    const page = await printer.newPage();
    await page.goto(pathToFileURL(html).href);
    await page.pdf({ path: pdf, format: 'A4', outline: true, printBackground: true });
  } finally {
    await printer.close();
  }
}

/** Leaves a booklet alone that says what the topics say: its PDF takes a while. */
export async function buildBooklet(): Promise<void> {
  const topics = readTopics(TOPICS);
  const html = await bookletHtml(topics);
  const page = join(OUTPUT, HELP_HTML_FILE);
  const pdf = join(OUTPUT, HELP_PDF_FILE);
  // The compared HTML contains the style and the bundled script, so a change in page.css or
  // page.ts also leads to a new build.
  if (existsSync(pdf) && existsSync(page) && readFileSync(page, 'utf8') === html) return;
  mkdirSync(OUTPUT, { recursive: true });
  // The page must be on disk before printPdf, which opens it by its file address.
  writeFileSync(page, html);
  writeFileSync(join(OUTPUT, HELP_INDEX_FILE), JSON.stringify(searchIndex(topics)));
  await printPdf(page, pdf);
}

if (import.meta.main) await buildBooklet();
