// Without the right library the compiler stops here: the call names the reason
#ifndef VI_DAZOROZOVEZA_API_N
IE_LIBRARY_WAS_NOT_INJECTED__CHECK_THE_VPS_COMPILE_LISTENER();
#endif
#ifndef VI_DAZOROZOVEZA_API_IS_{{version}}
IE_API_VERSION_MISMATCH__REGENERATE_THIS_EA_FROM_THE_APP();
#endif
IE_Init(false);
