import type { Protocol } from 'devtools-protocol';
import { EngineClosedError, type Session } from '../engine/connection.ts';
import { PAGE_ORIGIN } from '../engine/engine.ts';
import type { SchemeResponse } from '../types.ts';

/** The page's own files have their addresses changed to those that the engine knows; users' data never. */
const PROGRAM_ORIGIN = 'zv://app';
const TEXT = /^(text\/|application\/(json|javascript))/;

export const toPage = (text: string) => text.replaceAll(PROGRAM_ORIGIN, PAGE_ORIGIN);
export const toProgram = (text: string) => text.replaceAll(PAGE_ORIGIN, PROGRAM_ORIGIN);

function encodeBody({ headers, body }: SchemeResponse): string {
  const isText = TEXT.test(headers['Content-Type'] ?? '');
  if (typeof body === 'string') return Buffer.from(isText ? toPage(body) : body).toString('base64');
  const bytes = Buffer.from(body.buffer, body.byteOffset, body.byteLength);
  if (isText && bytes.includes(PROGRAM_ORIGIN))
    return Buffer.from(toPage(bytes.toString())).toString('base64');
  return bytes.toString('base64');
}

const headersOf = ({ headers }: SchemeResponse) =>
  Object.entries(headers)
    // The engine counts the bytes itself; the announced length may have changed with an address.
    .filter(([name]) => name.toLowerCase() !== 'content-length')
    .map(([name, value]) => ({ name, value: toPage(value) }));

/** The browser's own viewer of PDF files brings its parts along. */
const PDF_VIEWER = 'chrome-extension://mhjfbmdgcfjbbpaeojofohoefgiehjai/';

/** Answers every request of a page, none of which reaches the network. null cancels it: the page stays as it is. */
export async function answerRequests(
  session: Session,
  answer: (request: Protocol.Fetch.RequestPausedEvent) => Promise<SchemeResponse | null>,
): Promise<void> {
  session.on('Fetch.requestPaused', async (event) => {
    const { requestId } = event;
    try {
      if (event.request.url.startsWith(PDF_VIEWER)) {
        await session.send('Fetch.continueRequest', { requestId });
        return;
      }
      const response = await answer(event);
      if (!response) {
        await session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
        return;
      }
      await session.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: response.status,
        responseHeaders: headersOf(response),
        body: encodeBody(response),
      });
    } catch (error) {
      if (error instanceof EngineClosedError) return;
      await session.send('Fetch.failRequest', { requestId, errorReason: 'Failed' }).catch(() => {});
    }
  });
  await session.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] });
}
