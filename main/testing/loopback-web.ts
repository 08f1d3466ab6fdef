import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';

/** A text is answered as it stands. */
export type WebAnswer = string | RequestListener;

/** The web as a test has it: every address leads to one server on this computer, which answers what the test says. */
export async function startLoopbackWeb() {
  const answers = new Map<string, RequestListener>();
  /** Paths in the order in which they were asked for. */
  const requests: string[] = [];
  const server = createServer((request, response) => {
    const [path = ''] = (request.url ?? '').split('?');
    requests.push(path);
    const answer = answers.get(path);
    if (answer) answer(request, response);
    else response.writeHead(404).end();
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  server.unref();
  const { port } = server.address() as AddressInfo;
  const fetchImpl: typeof fetch = (address, options) => {
    const { pathname, search } = new URL(String(address));
    return fetch(`http://127.0.0.1:${port}${pathname}${search}`, options);
  };
  return {
    requests,
    answer(path: string, answer: WebAnswer) {
      answers.set(path, typeof answer === 'string' ? (_, response) => response.end(answer) : answer);
    },
    fetchImpl,
    /** For a program that may use the network. */
    platform: { networkEnabled: true, fetchImpl },
  };
}
