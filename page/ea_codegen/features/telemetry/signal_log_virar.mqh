double confidence = 0.70 + g_Brain.confidence / 200;
double session = 0.70 + g_Brain.session_quality / 200;
double lotFactor = MathMin(MathMax(0.1, MathMin(2.0, g_Brain.lot_multiplier)) * confidence * session, 1.25);
row += StringFormat(",%d,%.2f,%s,%s,%.2f,%.3f,%.3f,%.3f,%d,%s", (int)g_Brain.valid, g_Brain.confidence,
                    SL_CsvEsc(g_Brain.market_bias), SL_CsvEsc(g_Brain.regime), g_Brain.session_quality,
                    g_Brain.lot_multiplier, g_Brain.sl_multiplier, g_Brain.tp_multiplier, (int)g_Brain.block_entries,
                    SL_CsvEsc(g_Brain.block_reason));
row += StringFormat(",%.1f,%.1f,%.1f,%.1f,%.1f,%.1f,%.1f,%.3f,%.3f,%.3f", g_Brain.score_regime, g_Brain.score_macro,
                    g_Brain.score_event, g_Brain.score_cot, g_Brain.score_sentiment, g_Brain.score_session,
                    g_Brain.score_divergence, confidence, session, lotFactor);
