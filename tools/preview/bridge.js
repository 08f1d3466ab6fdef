// Runs in the page before the window's own code: the desktop shell's bridge, over HTTP.
const events = new EventSource('/zv/events');

window.zv = {
  async invoke(name, payload = {}, context = undefined) {
    const answer = await fetch('/zv/invoke', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ name, payload, context }),
    });
    return answer.json();
  },
  on(event, listener) {
    const receive = ({ data }) => listener(JSON.parse(data));
    events.addEventListener(event, receive);
    return () => events.removeEventListener(event, receive);
  },
};
