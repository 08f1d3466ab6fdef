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
      const { MessageEvent: Message, Promise: Later } = globalThis;
      const dispatch = port.dispatchEvent.bind(port);
      const listen = port.addEventListener.bind(port);
      /** @type {Record<number, { resolve(value: unknown): void; reject(error: Error): void }>} */
      const waiting = Object.create(null);
      let lastId = 0;

      listen('yanit', (answer) => {
        const [id, json] = /** @type {MessageEvent} */ (answer).data;
        const call = waiting[id];
        delete waiting[id];
        if (json === undefined) call?.reject(new Error('Program çağrıyı yanıtlayamadı.'));
        else call?.resolve(parse(json));
      });

      /** @type {import('../window/messages.ts').BridgeChannel} */
      const channel = {
        call(message) {
          const json = stringify(message);
          return new Later((resolve, reject) => {
            const id = ++lastId;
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
