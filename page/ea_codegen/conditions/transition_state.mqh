// {{about}}
datetime g_advT_{{id}}_bar = 0;
bool     g_advT_{{id}}_armed = false;
bool     g_advT_{{id}}_fired = false;
double   g_advT_{{id}}_anchor = 0.0;
double   g_advT_{{id}}_meas = 0.0;
int      g_advT_{{id}}_age = 0;
