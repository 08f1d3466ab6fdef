import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { extname } from 'node:path';
import { json } from 'node:stream/consumers';
import { testCore } from '#main/testing/test-core.ts';
import { buildWindow } from './window.ts';

const MIME_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.woff2': 'font/woff2',
  '.svg': 'image/svg+xml',
};

interface BridgeCall {
  name: string;
  payload: unknown;
}

/** The test core with a sample company, its owner signed in. */
async function sampleCore() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'ADA', name: 'Ada Ticaret A.Ş.' });
  return core;
}

/** Serves the real window against the test core, on the loopback address only. */
export async function startPreview(port = 0): Promise<{ url: string; close(): void }> {
  const core = sampleCore();
  let files = buildWindow();
  let loaded = false;

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const path = request.url ?? '/';
    if (path === '/zv/invoke') {
      const { name, payload } = (await json(request)) as BridgeCall;
      response.end(JSON.stringify(await (await core).router.dispatch(name, payload)));
    } else if (path === '/zv/events') {
      response.writeHead(200, { 'Content-Type': 'text/event-stream' }).flushHeaders();
    } else {
      // Every load of the page shows the sources as they stand now.
      if (path === '/' && loaded) files = buildWindow();
      loaded = true;
      const name = path === '/' ? 'index.html' : path.slice(1);
      const body = (await files).get(name);
      response.writeHead(body ? 200 : 204, { 'Content-Type': MIME_TYPES[extname(name)] ?? '' }).end(body);
    }
  }

  const server = createServer((request, response) => {
    answer(request, response).catch((error) => response.writeHead(500).end(String(error)));
  });
  await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve));
  const address = server.address();
  if (!address || typeof address === 'string') throw new Error('Önizleme açılamadı.');
  return {
    url: `http://127.0.0.1:${address.port}/`,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
