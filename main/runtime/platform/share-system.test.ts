/*
 * Tests how programs are run and how mail is sent, with real counterparts: child processes of the
 * running Node and a small SMTP server on the loopback address. The system that refuses everything
 * is checked by its message alone.
 */
import { createServer, type Socket } from 'node:net';
import { createInterface } from 'node:readline';
import { expect, test } from 'vitest';
import { runFile } from './run-file.ts';
import { createInertShareSystem } from './share-system.ts';
import { createSmtpTransport } from './smtp-transport.ts';

test('a program is run with its output; one that says too much, is late or fails does not pass', async () => {
  const node = (script: string, timeoutMs = 20_000) =>
    runFile(process.execPath, ['-e', script], { timeoutMs, env: { ZV_DENEME: 'ığüşöç' } });
  expect(await node('console.log(process.env.ZV_DENEME)')).toEqual({ stdout: 'ığüşöç\n', stderr: '' });
  // The cap is 2 ** 20 bytes, and this output exceeds it.
  await expect(node('console.log("x".repeat(2 ** 20 + 1))')).rejects.toThrow();
  await expect(node('process.exit(3)')).rejects.toMatchObject({ code: 3 });
  // Exits with code 0 on SIGTERM, which would look like success. SIGKILL can't be handled, so the
  // late run is reported as killed.
  const endsWell = 'process.on("SIGTERM", () => process.exit()); setInterval(() => {}, 1000)';
  await expect(node(endsWell, 1000)).rejects.toMatchObject({ killed: true });
});

test('what this run may not do says so by name', async () => {
  const share = createInertShareSystem();
  await expect(share.launch('zevra', [])).rejects.toThrow('Program başlatma');
});

/** Speaks just enough SMTP to take a mail; refuses addresses that begin with "yok". */
function answer(socket: Socket, received: string[]): void {
  let inData = false;
  socket.write('220 hazır\r\n');
  createInterface(socket).on('line', (line) => {
    received.push(line);
    // Between DATA and the lone dot, lines belong to the mail and get no reply. The dot itself
    // falls through, ends the mail and is answered with 250.
    if (inData && line !== '.') return;
    inData = line === 'DATA';
    const isRefused = line.startsWith('RCPT TO:<yok');
    socket.write(isRefused ? '550 yok\r\n' : inData ? '354 yazın\r\n' : '250 tamam\r\n');
  });
}

test('a mail goes out with its attachment, and refused addresses are told', async () => {
  const received: string[] = [];
  const server = createServer((socket) => answer(socket, received));
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = server.address();
  // With 'yok' and no user name the transport neither asks for TLS nor logs in, two things this
  // server can't do.
  const transport = await createSmtpTransport({
    host: '127.0.0.1',
    port: typeof address === 'object' && address ? address.port : 0,
    security: 'yok',
    username: null,
    password: null,
    connectionTimeoutMs: 5000,
    greetingTimeoutMs: 5000,
    socketTimeoutMs: 5000,
  });
  const sent = await transport.send({
    from: { name: 'Ayşe', address: 'ayse@ornek.test' },
    to: ['ali@ornek.test', 'yok@ornek.test'],
    cc: [],
    subject: 'Rapor',
    text: 'Ekte.',
    attachments: [{ filename: 'rapor.pdf', content: Buffer.from('%PDF'), contentType: 'application/pdf' }],
  });
  transport.close();
  server.close();
  expect(sent).toEqual({ accepted: 1, rejected: ['yok@ornek.test'] });
  // Compares a whole received line: the four bytes travel as "JVBERg==", short enough to stay on
  // one line.
  expect(received).toContain(Buffer.from('%PDF').toString('base64'));
});
