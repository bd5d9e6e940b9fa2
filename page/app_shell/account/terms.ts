/** The terms of use, a paragraph each. Raise the version when their meaning changes: everyone is asked again. */
export const TERMS_VERSION = '1';

export const TERMS: [title: string, text: string][] = [
  [
    'What this application does',
    'It writes, installs, tests and watches trading programs for MetaTrader 5. You decide what they trade, on which account and with how much money.',
  ],
  [
    'Risk',
    'Trading on margin can cost you more than you expect, up to all of the money on the account. A backtest shows the past and promises nothing. Test every program on a demo account before it trades real money.',
  ],
  [
    'No advice',
    'Nothing in this application is financial advice. Figures, scores and suggestions are calculations on the data you give it, and they can be wrong.',
  ],
  [
    'Your responsibility',
    'You are responsible for your settings, for your terminals, and for keeping to the law and to your broker’s rules. Watch programs that trade, and keep a way to stop them.',
  ],
  [
    'Your data',
    'Your forms, reports and logs stay on this computer. What a feature sends to the build service, such as a source to be compiled, is sent when you use that feature.',
  ],
];
