ArrayResize({{name}}_hist, ArraySize({{name}}_main));
for(int i = 0; i < ArraySize({{name}}_main); i++) {{name}}_hist[i] = {{name}}_main[i] - {{name}}_signal[i];
