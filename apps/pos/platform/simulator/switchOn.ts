// Modules otherwise run at their first use; hardware is there from the start, whether or not the app has asked for it.
import './callerIdBox';
import './customerDisplay';
import './printers/printerControls';
import './speaker';
import './tablet';
import './updates/scriptUpdates';
import './updates/updateControls';
