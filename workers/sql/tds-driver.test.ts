/*
 * Drives the real client against a loopback server that answers with handmade protocol bytes. The
 * greeting is answered by `serve` itself; a test lists the answers after it in the order in which
 * the client sends its messages. What the client sent is kept in `heard`, so that a test can also
 * prove what did not go out.
 */
import { expect, test } from 'vitest';
import type { TdsTarget } from '#shared/kaynak/sql/task.ts';
import { createTdsDriver, describeTdsError, normalizeCell } from './tds-driver.ts';
import { loopbackTarget } from './testing/loopback-target.ts';

// Just enough of the wire protocol for the real client to sign in and to get an answer.
const bytes = (...parts: (number[] | Buffer)[]) => Buffer.concat(parts.map((part) => Buffer.from(part)));
/**
 * Low byte first: 300 becomes 44, 1.
 */
const short = (value: number) => [value & 0xff, value >> 8];
const wide = (text: string) => Buffer.from(text, 'utf16le');
const sized = (token: number, body: Buffer) => bytes([token], short(body.length), body);
const DONE = bytes([0xfd], Buffer.alloc(12));
const NO_ENCRYPTION = bytes([1, 0, 6, 0, 1, 0xff, 2]);
const SIGNED_IN = bytes(sized(0xad, bytes([1, 0x74, 0, 0, 4, 0, 16, 0, 0, 0])), DONE);
/**
 * The text's length counts characters, 3 for `yok`, while `sized` counts the bytes of the whole
 * body. Errors keep the order given, which decides how a login failure is described.
 */
const failure = (...numbers: number[]) =>
  bytes(
    ...numbers.map((number) =>
      sized(0xaa, bytes(short(number), [0, 0, 1, 14], short(3), wide('yok'), Buffer.alloc(6))),
    ),
    DONE,
  );
/** One column of small integers. */
const resultSet = (name: string, values: number[]) =>
  bytes(
    [0x81, 1, 0],
    Buffer.alloc(6),
    [0x30, name.length],
    wide(name),
    ...values.map((n) => [0xd1, n]),
    DONE,
  );

/** Answers the client's messages in turn: its greeting, its login, its session settings, then the statements. */
async function serve(...answers: Buffer[]) {
  const heard: Buffer[] = [];
  const { server, target } = await loopbackTarget((socket) =>
    socket.on('data', (message: Buffer) => {
      // `push` returns the new length, so the first message gets `NO_ENCRYPTION`, the second the
      // first answer, and any beyond the list a bare `DONE`. This counts on each `data` event
      // bringing one whole message.
      const body = [NO_ENCRYPTION, ...answers][heard.push(message) - 1] ?? DONE;
      // The length includes the eight bytes of the header and goes high byte first, unlike the
      // lengths inside the body, hence the `reverse`.
      socket.write(bytes([4, 1], short(body.length + 8).reverse(), [0, 0, 1, 0], body));
    }),
  );
  const open = (changes: Partial<TdsTarget> = {}) =>
    createTdsDriver(60_000).open({ ...target, ...changes }, { connectTimeoutMs: 60_000 });
  return { heard, open, server };
}

test('a statement gives the first rows of its last result set, or what the server refused', async () => {
  // The new columns of the second set discard the row with 9, and `maxRows` of 2 drops the 3. The
  // doubled 207 later makes the client report several errors as one without a message, which must
  // still yield the text `yok`.
  const twoSets = bytes(resultSet('a', [9]), resultSet('n', [1, 2, 3]));
  const { open, heard } = await serve(SIGNED_IN, DONE, twoSets, failure(229), failure(207, 207));
  const session = await open();
  const query = () =>
    session.query(
      'SELECT @limit',
      { limit: 5, ad: 'x', yok: null },
      { id: 's', timeoutMs: 60_000, maxRows: 2 },
    );
  expect(await query()).toEqual([{ n: 1 }, { n: 2 }]);
  await expect(query()).rejects.toMatchObject({ code: 'izin' });
  await expect(query()).rejects.toMatchObject({ code: 'sunucu', message: 'SQL Server hatası: yok' });
  await session.close();
  // Index 0 is the greeting and index 1 the login, which carries these names as UTF-16 text.
  for (const text of ['Zevra (salt okunur)', 'KOPYA', 'okuyucu'])
    expect(heard[1]?.includes(wide(text))).toBe(true);
});

// The server's first number decides: 4060 before 18456 names the database, not the password, as
// the cause.
test.each([
  [[18456], 'giris'],
  [[4060, 18456], 'veritabani'],
])('a login that ends with the errors %j is "%s"', async (numbers, code) => {
  await expect((await serve(failure(...numbers))).open()).rejects.toMatchObject({ code });
});

test('nobody listens', async () => {
  const { open, server } = await serve();
  // The target still holds the port once the server has closed, so the client meets a port without
  // a listener.
  await new Promise((resolve) => server.close(resolve));
  await expect(open()).rejects.toMatchObject({ code: 'ag' });
});

test('a named instance that SQL Server Browser doesn’t tell the port of wasn’t found; the network isn’t to blame', async () => {
  const { target } = await loopbackTarget(() => {});
  // Without a port, `open` first looks up the instance, and the 200 ms bound that search before
  // any connection is tried.
  const open = createTdsDriver(60_000).open({ ...target, port: null }, { connectTimeoutMs: 200 });
  await expect(open).rejects.toMatchObject({ code: 'ornek' });
});

test('the password isn’t sent to a server that won’t encrypt', async () => {
  const { open, heard } = await serve(SIGNED_IN);
  await expect(open({ encrypt: true })).rejects.toMatchObject({ name: 'SqlDriverError' });
  // The user name is searched for because it travels in the same login message as the password,
  // whose single letter would prove nothing.
  expect(Buffer.concat(heard).includes(wide('okuyucu'))).toBe(false);
});

test('a distrusted certificate is told as such, although the client blames the socket', () => {
  // The message names the certificate and the code the socket; the message has to be tested first,
  // or this would end as `ag`.
  const error = Object.assign(new Error('Failed to connect - self-signed certificate'), { code: 'ESOCKET' });
  expect(describeTdsError(error).code).toBe('sertifika');
});

test('cells leave as plain values', () => {
  // Sixteen bytes are shown whole; the seventeenth is replaced by the ellipsis.
  const cells = [undefined, 5n, Number.NaN, new Date(0), Buffer.alloc(16, 10), Buffer.alloc(17, 10)];
  const hex = `0x${'0a'.repeat(16)}`;
  expect(cells.map(normalizeCell)).toEqual([null, '5', 'NaN', '1970-01-01T00:00:00.000Z', hex, `${hex}…`]);
});

test('an administrative statement goes out as a plain batch, so that a USE lasts', async () => {
  // The first byte of a message tells its kind.
  const SQL_BATCH = 1;
  const { open, heard } = await serve(SIGNED_IN);
  const session = await open();
  await session.execute('USE [ADA]', { id: 's', timeoutMs: 60_000, maxRows: 1 });
  expect([heard.at(-1)?.[0], heard.at(-1)?.includes(wide('USE [ADA]'))]).toEqual([SQL_BATCH, true]);
  await session.close();
});
