// The page's half of the bridge. It runs before the page's scripts and keeps the functions that it needs, so that
// nothing they replace later can listen in or forge an answer. `runBridge` is the program's bridge script.
if (self !== top && parent === top)
  addEventListener(
    'zv-kanal',
    (event) => {
      event.stopImmediatePropagation();
      const [port] = event instanceof MessageEvent ? event.ports : [];
      if (!port) return;
      const { parse, stringify } = JSON;
      const { isArray } = Array;
      /** @type {(list: unknown[], from: number, to: number) => unknown[]} */
      const slice = Function.prototype.call.bind(Array.prototype.slice);
      const { MessageEvent: Message, Promise: Later } = globalThis;
      const dispatch = port.dispatchEvent.bind(port);
      const listen = port.addEventListener.bind(port);
      /** @type {Record<number, { resolve(value: unknown): void; reject(error: Error): void }>} */
      const waiting = Object.create(null);
      let lastId = 0;
      const itemsAtOnce = 1000;

      listen('yanit', (answer) => {
        const [id, json] = /** @type {MessageEvent} */ (answer).data;
        const call = waiting[id];
        delete waiting[id];
        if (json === undefined) call?.reject(new Error('Program çağrıyı yanıtlayamadı.'));
        else call?.resolve(parse(json));
      });

      /**
       * The program would stand still over tens of thousands of rows in one message: they go ahead, some at a time, and
       * the message has an empty list in their place.
       * @param {number} id @param {Record<string, any>} message
       */
      const sendLongLists = (id, message) => {
        const rest = { ...message };
        for (const part in message) {
          const fields = message[part];
          if (typeof fields !== 'object' || isArray(fields)) continue;
          for (const field in fields) {
            const list = fields[field];
            if (!isArray(list) || list.length <= itemsAtOnce) continue;
            for (let from = 0; from < list.length; from += itemsAtOnce) {
              const items = stringify(slice(list, from, from + itemsAtOnce));
              dispatch(new Message('liste', { data: [id, part, field, items] }));
            }
            rest[part] = { ...rest[part], [field]: [] };
          }
        }
        return rest;
      };

      /** @type {import('../window/messages.ts').BridgeChannel} */
      const channel = {
        call(message) {
          const id = ++lastId;
          const json = stringify(sendLongLists(id, message));
          return new Later((resolve, reject) => {
            waiting[id] = { resolve, reject };
            dispatch(new Message('cagri', { data: [id, json] }));
          });
        },
        onEvent(listener) {
          listen('olay', (message) => {
            const { event: name, payload } = parse(/** @type {MessageEvent} */ (message).data);
            listener(name, payload);
          });
        },
      };

      runBridge(channel);
    },
    { once: true },
  );
