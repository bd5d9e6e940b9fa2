/** Currency codes, as a part of regular expressions that recognise symbols such as "EURUSD". */
export const CURRENCY = 'USD|EUR|GBP|JPY|CHF|AUD|NZD|CAD|SEK|NOK|DKK|SGD|HKD|MXN|ZAR|TRY|PLN|CZK|HUF|CNH|RUB|ILS|THB';
