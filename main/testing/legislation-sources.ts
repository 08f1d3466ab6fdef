// The public sources of legislation as tests and the self-check have them: answers by address, nothing else.
import { createKaynakIstemcisi } from '../mevzuat/kaynak/client.ts';

/** A text or file is a good answer, a number the status of an empty one. */
export type Answer = string | Uint8Array<ArrayBuffer> | number | Error | Response;

/** What has no answer is missing. */
export function sourceFetch(answer: (address: string, body: string) => Answer | undefined) {
  /** Paths in the order in which they were asked for. */
  const asked: string[] = [];
  const fetchImpl: typeof fetch = async (address, options) => {
    const url = String(address);
    asked.push(url.replace(/^https:\/\/[^/]+/, ''));
    const found = answer(url, String(options?.body ?? '')) ?? 404;
    if (found instanceof Error) throw found;
    if (found instanceof Response) return found;
    return typeof found === 'number' ? new Response('', { status: found }) : new Response(found);
  };
  return { asked, fetchImpl };
}

export function clientOf(answer: (address: string, body: string) => Answer | undefined, enabled = true) {
  const { asked, fetchImpl } = sourceFetch(answer);
  return { asked, client: createKaynakIstemcisi(() => ({ enabled, fetchImpl })) };
}

/** An issue's index: titles of communiqués by their files. */
export const gazettePage = (
  day: string,
  no: number,
  items: Readonly<Record<string, string>>,
  links = '',
): string =>
  `${links}<span id="spanGazeteTarih">${day} Tarihli ve ${no} Sayılı</span><div id="html-content"><div class="html-subtitle">TEBLİĞLER</div>${Object.entries(
    items,
  )
    .map(
      ([file, title]) =>
        `<div class="fihrist-item"><a href="https://www.resmigazete.gov.tr/eskiler/2026/12/${file}">${title}</a></div>`,
    )
    .join('')}</div>`;

/** A list of the tax authority. */
export const listAnswer = (content: readonly object[], more = {}): string =>
  JSON.stringify({ resultContainer: { content, ...more } });
