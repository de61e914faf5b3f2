/** The application on a system whose passkeys are in software. */
import './use-software-passkeys'
import '../../../src/main/start'
