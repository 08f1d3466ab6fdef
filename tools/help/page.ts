/// <reference lib="dom" />
/// <reference lib="dom.iterable" />
// Runs in the booklet's page: opens the topic that the address names and shows what a search finds.
import { foldChars } from '#shared/text/folding.ts';

const params = new URLSearchParams(location.search);
const embedded = params.has('embed');
const dark = params.has('tema')
  ? params.get('tema') === 'koyu'
  : matchMedia('(prefers-color-scheme: dark)').matches;

const articles = [...document.querySelectorAll('article')];
const hits = document.getElementById('hits');
const searchBox = document.getElementById('ara');

function showArticles(shown: readonly Element[]): void {
  for (const article of articles) article.classList.toggle('acik', shown.includes(article));
}

/** A topic is a section's id or the address of a screen; without one the booklet opens at its start. */
function sectionOf(topic: string): Element | undefined {
  const screen = articles.find((article) => article.dataset.ekran === topic);
  return screen ?? (topic ? document.getElementById(topic) : null) ?? articles[0];
}

function openTopic(): void {
  const topic = new URLSearchParams(location.hash.slice(1)).get('konu') ?? '';
  const section = sectionOf(topic);
  const article = section?.closest('article');
  if (!section || !article) return;
  clearSearch();
  showArticles([article]);
  document.body.dataset.activeSection = section.id;
  for (const link of document.querySelectorAll('nav a')) {
    const current = link.getAttribute('href') === `#konu=${article.id}`;
    link.toggleAttribute('aria-current', current);
    if (current) link.scrollIntoView({ block: 'nearest' });
  }
  if (section === article) scrollTo(0, 0);
  else section.scrollIntoView();
}

/** Every place in the shown articles at which one of the words stands. */
function placesOf(words: readonly string[]): Range[] {
  const places: Range[] = [];
  for (const article of document.querySelectorAll('article.acik')) {
    const walker = document.createTreeWalker(article, NodeFilter.SHOW_TEXT);
    for (let node = walker.nextNode(); node; node = walker.nextNode()) {
      const text = foldChars(node.textContent ?? '');
      for (const word of words)
        for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + word.length)) {
          const range = new Range();
          range.setStart(node, at);
          range.setEnd(node, at + word.length);
          places.push(range);
        }
    }
  }
  return places;
}

function clearSearch(): void {
  CSS.highlights.clear();
  if (hits) hits.textContent = '';
}

/** Shows the articles that hold every word and gives their number; none once the query is gone. */
function search(query: string): number | null {
  const words = foldChars(query).split(/\s+/).filter(Boolean);
  if (!words.length) {
    openTopic();
    return null;
  }
  const found = articles.filter((article) => {
    const text = foldChars(article.textContent ?? '');
    return words.every((word) => text.includes(word));
  });
  showArticles(found);
  CSS.highlights.set('bulunan', new Highlight(...placesOf(words)));
  if (hits) hits.textContent = `${found.length} bölüm gösteriliyor`;
  scrollTo(0, 0);
  return found.length;
}

document.documentElement.classList.toggle('dark', dark);
document.documentElement.classList.toggle('gomulu', embedded);
addEventListener('hashchange', () => {
  openTopic();
  if (embedded) parent.postMessage({ yardimBulunan: null }, '*');
});
if (searchBox instanceof HTMLInputElement) searchBox.addEventListener('input', () => search(searchBox.value));

// The program's help screen has the search box; the booklet in its frame answers with the count.
addEventListener('message', ({ data, source }) => {
  if (!embedded || source !== parent || typeof data?.yardimAra !== 'string') return;
  parent.postMessage({ yardimBulunan: search(data.yardimAra) }, '*');
});
openTopic();
document.body.dataset.zvHelp = 'hazir';
