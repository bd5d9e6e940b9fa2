import { type Endpoint, json, signed } from '../reply';

/** Would send a mail. Here the developer reads it. */
export const notify: Endpoint = () => ({
  'POST /notify': signed((_owner, { severity, title, text }) => {
    console.log(`Mail, ${severity}: ${title}\n${text}\n`);
    return json({ ok: true });
  }),
});
