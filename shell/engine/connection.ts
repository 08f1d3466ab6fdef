/*
 * Carries DevTools commands and events as JSON messages, each ended by a zero byte. A command gets
 * a number and waits in a map until the answer with that number arrives; a message without a
 * number is an event and goes to the listeners of its session, or of the root when it names none.
 * Sessions are thin fronts that add their id and send through the one connection. When the input
 * closes, all waiting commands fail, and later ones fail at once.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

/**
 * With an id it is an answer, carrying a result or an error; without one it is an event, named by
 * method.
 */
interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

interface Waiting {
  method: string;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/** What a call to an engine that has ended (or to a page that is closed) fails with. */
export class EngineClosedError extends Error {}

/** One target of the engine: the engine itself, or a page. */
export class Session {
  /**
   * Undefined for the root; JSON.stringify then leaves sessionId out of the message.
   */
  readonly id: string | undefined;
  readonly #connection: Connection;
  readonly #events = new EventEmitter();

  constructor(connection: Connection, id?: string) {
    this.id = id;
    this.#connection = connection;
  }

  /**
   * The parameters are a rest tuple, so a command that takes none can be sent by its name alone.
   */
  send<Method extends keyof Commands>(
    method: Method,
    ...[params]: Commands[Method]['paramsType']
  ): Promise<Commands[Method]['returnType']> {
    return this.#connection.send(this.id, method, params);
  }

  on<Name extends keyof Events>(event: Name, listener: (...args: Events[Name]) => void): void {
    this.#events.on(event, listener);
  }

  off<Name extends keyof Events>(event: Name, listener: (...args: Events[Name]) => void): void {
    this.#events.off(event, listener);
  }

  /**
   * Called by the connection; an event without a listener is dropped.
   */
  receive(event: string, params: unknown): void {
    this.#events.emit(event, params);
  }
}

/** Speaks with the engine over two pipes; no port is open, so no other program can reach in. */
export class Connection {
  readonly root = new Session(this);
  readonly #output: Writable;
  readonly #sessions = new Map<string, Session>();
  readonly #waiting = new Map<number, Waiting>();
  #lastId = 0;
  #closed = false;

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    // Writing to an engine that has just ended fails; its end is told by the closed input.
    output.on('error', () => {});
    // A chunk can end anywhere, even inside a character, so bytes are gathered and decoded only
    // when a message is whole.
    let pieces: Buffer[] = [];
    input.on('data', (chunk: Buffer) => {
      let start = 0;
      // For {"id":1}, a zero byte and then {"i, the zero is found at 8: bytes 0 to 7 are one
      // message, start becomes 9, and the last three bytes wait for the next chunk.
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
        pieces.push(chunk.subarray(start, end));
        this.#receive(JSON.parse(Buffer.concat(pieces).toString()));
        pieces = [];
        start = end + 1;
      }
      if (start < chunk.length) pieces.push(chunk.subarray(start));
    });
    input.on('error', () => {});
    input.on('close', () => this.#close());
  }

  /**
   * Made at first need, by a caller or by an event, so that both meet in the same object and its
   * listeners.
   */
  session(id: string): Session {
    const known = this.#sessions.get(id);
    if (known) return known;
    const session = new Session(this, id);
    this.#sessions.set(id, session);
    return session;
  }

  send<Method extends keyof Commands>(
    sessionId: string | undefined,
    method: Method,
    params: unknown,
  ): Promise<Commands[Method]['returnType']> {
    if (this.#closed) return Promise.reject(new EngineClosedError(`Pencere kapandı: ${method}`));
    // Counted over all sessions together, since they share one map of waiting commands.
    const id = ++this.#lastId;
    this.#output.write(`${JSON.stringify({ id, sessionId, method, params })}\0`);
    // Registered after the write but in the same turn, so no answer can be read before its entry
    // exists.
    return new Promise((resolve, reject) => this.#waiting.set(id, { method, resolve, reject }));
  }

  #receive({ id, sessionId, method, params, result, error }: Message): void {
    if (id !== undefined) {
      const waiting = this.#waiting.get(id);
      this.#waiting.delete(id);
      if (error) waiting?.reject(new Error(`${waiting.method}: ${error.message}`));
      else waiting?.resolve(result);
      return;
    }
    const session = sessionId ? this.session(sessionId) : this.root;
    if (method) session.receive(method, params);
  }

  #close(): void {
    this.#closed = true;
    for (const { method, reject } of this.#waiting.values())
      reject(new EngineClosedError(`Pencere kapandı: ${method}`));
    this.#waiting.clear();
  }
}
