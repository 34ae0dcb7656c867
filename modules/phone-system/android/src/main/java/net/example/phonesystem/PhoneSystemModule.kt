package net.example.phonesystem

import android.annotation.SuppressLint
import android.app.Activity
import android.bluetooth.BluetoothAdapter
import android.bluetooth.BluetoothManager
import android.bluetooth.BluetoothProfile
import android.content.Context
import android.content.Intent
import android.location.LocationManager
import android.os.Build
import android.os.Process
import android.provider.Settings
import com.facebook.react.bridge.ReactContext
import expo.modules.kotlin.Promise
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.functions.Coroutine
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import expo.modules.kotlin.records.Field
import expo.modules.kotlin.records.Record
import java.util.concurrent.ConcurrentHashMap
import kotlinx.coroutines.delay
import kotlinx.coroutines.launch
import kotlinx.coroutines.withTimeoutOrNull

private const val SWITCH_BLUETOOTH_ON = 7301
private const val LOCATION_SETTINGS = 7302
private const val CLOSE_MS = 3000L

class Advertisement : Record {
  @Field val name: String = ""
  @Field val serviceUuids: List<String> = emptyList()
  @Field val connectable: Boolean = false
  @Field val includeTxPower: Boolean = false
  @Field val lowPower: Boolean = false
  @Field val highTxPower: Boolean = false
}

/**
 * Advertising, the two switches of the system without which the app finds no device, pictures, life behind other apps,
 * care for the keys, and the way out.
 */
class PhoneSystemModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()
  private val advertiser by lazy { NamedAdvertiser.of(context) }
  private var ownName: String? = null
  private val begunTasks = lazy { Tasks(context as ReactContext) }
  private val tasks by begunTasks

  /** who waits for the user to come back from a page of the system */
  private val waiting = ConcurrentHashMap<Int, Promise>()

  override fun definition() = ModuleDefinition {
    Name("PhoneSystem")

    OnCreate {
      ownName = advertiser.ownName
      // Without the permission there is nothing to give back.
      appContext.backgroundCoroutineScope.launch { runCatching { advertiser.stop() } }
    }

    OnDestroy { if (begunTasks.isInitialized()) tasks.close() }

    // An earlier run has been ended while it advertised, and left the phone under another name.
    Constant("ownName") { ownName }

    AsyncFunction("startAdvertising") Coroutine { advertisement: Advertisement -> advertiser.start(advertisement) }
    AsyncFunction("stopAdvertising") Coroutine { -> advertiser.stop() }

    // The timers of JavaScript stand still while another app is in front; the app's own threads run on.
    AsyncFunction("wait") Coroutine { ms: Long -> delay(ms) }

    // They run on only while there is a task.
    AsyncFunction("beginTask") { name: String, ms: Long -> tasks.begin(name, ms) }.runOnQueue(Queues.MAIN)
    AsyncFunction("endTask") { id: Int -> tasks.end(id) }.runOnQueue(Queues.MAIN)

    AsyncFunction<Boolean>("isLocationOn") { isLocationOn() }
    AsyncFunction("isLinked") { address: String -> isLinked(address) }

    // Both answer whether the switch is on afterwards.
    AsyncFunction("askForBluetooth") { promise: Promise ->
      open(BluetoothAdapter.ACTION_REQUEST_ENABLE, SWITCH_BLUETOOTH_ON, promise)
    }.runOnQueue(Queues.MAIN)
    AsyncFunction("askForLocation") { promise: Promise ->
      open(Settings.ACTION_LOCATION_SOURCE_SETTINGS, LOCATION_SETTINGS, promise)
    }.runOnQueue(Queues.MAIN)

    AsyncFunction("keepKey") { name: String, service: String -> SealedKeys.keep(context, name, service) }

    // All others wait while the system's key store takes its time, and the way out should not.
    (AsyncFunction("exit") Coroutine { -> exit() }).runOnQueue(Queues.MAIN)

    AsyncFunction("readPicture") Coroutine { path: String, mostPixels: Int -> readPicture(path, mostPixels) }

    OnActivityResult { _, (page, result) ->
      val isOn = if (page == LOCATION_SETTINGS) isLocationOn() else result == Activity.RESULT_OK
      waiting.remove(page)?.resolve(isOn)
    }
  }

  private suspend fun exit() {
    // Nobody else could give the phone its name back.
    val closing = appContext.backgroundCoroutineScope.launch { runCatching { advertiser.close() } }
    withTimeoutOrNull(CLOSE_MS) { closing.join() }
    // The system would keep the app as it was, a page with an error included.
    appContext.currentActivity?.finishAndRemoveTask()
    // An orderly exit takes away what the threads of JavaScript and of the screen still use, and the system reports a crash.
    Process.killProcess(Process.myPid())
  }

  private fun open(action: String, page: Int, promise: Promise) {
    val activity = appContext.throwingActivity
    waiting.put(page, promise)?.resolve(false)
    try {
      activity.startActivityForResult(Intent(action), page)
    } catch (error: RuntimeException) {
      waiting.remove(page)
      throw error
    }
  }

  /** The app has the permission: it has made the link. */
  @SuppressLint("MissingPermission")
  private fun isLinked(address: String): Boolean {
    val bluetooth = context.getSystemService(Context.BLUETOOTH_SERVICE) as BluetoothManager
    val device = bluetooth.adapter.getRemoteDevice(address)
    return bluetooth.getConnectionState(device, BluetoothProfile.GATT) != BluetoothProfile.STATE_DISCONNECTED
  }

  private fun isLocationOn(): Boolean {
    if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.P) {
      return (context.getSystemService(Context.LOCATION_SERVICE) as LocationManager).isLocationEnabled
    }
    @Suppress("DEPRECATION")
    val mode = Settings.Secure.getInt(
      context.contentResolver, Settings.Secure.LOCATION_MODE, Settings.Secure.LOCATION_MODE_OFF
    )
    return mode != Settings.Secure.LOCATION_MODE_OFF
  }
}
