package net.example.phonesystem

import android.annotation.SuppressLint
import android.bluetooth.BluetoothAdapter
import android.bluetooth.BluetoothManager
import android.bluetooth.le.AdvertiseCallback
import android.bluetooth.le.AdvertiseData
import android.bluetooth.le.AdvertiseSettings
import android.bluetooth.le.AdvertiseSettings.ADVERTISE_MODE_BALANCED
import android.bluetooth.le.AdvertiseSettings.ADVERTISE_MODE_LOW_POWER
import android.bluetooth.le.AdvertiseSettings.ADVERTISE_TX_POWER_HIGH
import android.bluetooth.le.AdvertiseSettings.ADVERTISE_TX_POWER_MEDIUM
import android.bluetooth.le.BluetoothLeAdvertiser
import android.content.BroadcastReceiver
import android.content.Context
import android.content.Intent
import android.content.IntentFilter
import android.os.Build
import android.os.ParcelUuid
import android.provider.Settings
import expo.modules.kotlin.exception.CodedException
import kotlin.coroutines.resume
import kotlin.coroutines.resumeWithException
import kotlinx.coroutines.CoroutineScope
import kotlinx.coroutines.Dispatchers
import kotlinx.coroutines.delay
import kotlinx.coroutines.launch
import kotlinx.coroutines.suspendCancellableCoroutine
import kotlinx.coroutines.sync.Mutex
import kotlinx.coroutines.sync.withLock
import kotlinx.coroutines.withTimeoutOrNull

private const val OWN_NAME = "ownName"
private const val RENAME_STEP_MS = 50L
private const val RENAME_STEPS = 40
private const val BEGIN_MS = 5000L

/**
 * Advertises under a chosen name. Android puts no other name than the phone's into an advertisement, so the phone bears
 * it meanwhile. Its own is written down first, since the app may end before it could give it back.
 *
 * The app asks for the permissions before it calls.
 */
@SuppressLint("MissingPermission")
internal class NamedAdvertiser private constructor(private val context: Context) {
  private val notes = context.getSharedPreferences("phoneSystem", Context.MODE_PRIVATE)
  private val turn = Mutex()
  private var running: Pair<BluetoothLeAdvertiser, AdvertiseCallback>? = null

  /** What the phone is really called, while it bears another name. */
  val ownName: String?
    get() = notes.getString(OWN_NAME, null)

  init {
    // Switched off, Bluetooth keeps the name that it bears.
    val onSwitch = object : BroadcastReceiver() {
      override fun onReceive(context: Context, intent: Intent) {
        if (intent.getIntExtra(BluetoothAdapter.EXTRA_STATE, BluetoothAdapter.ERROR) != BluetoothAdapter.STATE_ON) return
        CoroutineScope(Dispatchers.Default).launch { runCatching { stopUnlessRunning() } }
      }
    }
    context.registerReceiver(onSwitch, IntentFilter(BluetoothAdapter.ACTION_STATE_CHANGED))
  }

  /** Ends when the phone has begun to advertise, in place of what it advertised before. */
  suspend fun start(wanted: Advertisement) = turn.withLock {
    val adapter = adapter() ?: throw CodedException("This phone has no Bluetooth.")
    // There is none either while Bluetooth is off.
    val advertiser = adapter.bluetoothLeAdvertiser
      ?: throw CodedException("This phone cannot advertise over Bluetooth now.")
    silence(adapter)
    try {
      if (!notes.contains(OWN_NAME)) notes.edit().putString(OWN_NAME, nameOf(adapter, wanted)).commit()
      if (!rename(adapter, wanted.name)) throw CodedException("The phone did not take the name ${wanted.name}.")
      advertise(advertiser, wanted)
    } catch (error: Exception) {
      silence(adapter)
      giveNameBack(adapter)
      throw error
    }
  }

  /** Also gives back the name that an earlier run of the app has left with the phone. */
  suspend fun stop() = turn.withLock { end() }

  /** The same for good: whoever wants to start waits for ever. */
  suspend fun close() {
    turn.lock()
    end()
  }

  private suspend fun stopUnlessRunning() = turn.withLock { if (running == null) end() }

  private suspend fun end() {
    val adapter = adapter() ?: return
    silence(adapter)
    giveNameBack(adapter)
  }

  private fun adapter(): BluetoothAdapter? =
    (context.getSystemService(Context.BLUETOOTH_SERVICE) as? BluetoothManager)?.adapter

  private fun silence(adapter: BluetoothAdapter) {
    val (advertiser, callback) = running ?: return
    running = null
    // Switched off it has fallen silent by itself.
    if (adapter.isEnabled) advertiser.stopAdvertising(callback)
  }

  /** Ends when the phone bears the name, which takes a moment. False: it refuses, as it does with Bluetooth off. */
  private suspend fun rename(adapter: BluetoothAdapter, name: String): Boolean {
    if (!adapter.setName(name)) return false
    repeat(RENAME_STEPS) {
      if (adapter.name == name) return true
      delay(RENAME_STEP_MS)
    }
    return false
  }

  private suspend fun giveNameBack(adapter: BluetoothAdapter) {
    val own = ownName ?: return
    // The process may end at once.
    if (rename(adapter, own)) notes.edit().remove(OWN_NAME).commit()
  }

  /** Another edition of the app, or this one before its data was deleted, may have left the phone with the wanted name. */
  private fun nameOf(adapter: BluetoothAdapter, wanted: Advertisement): String {
    val name = adapter.name ?: throw CodedException("The phone does not tell its name.")
    if (name != wanted.name) return name
    return Settings.Global.getString(context.contentResolver, Settings.Global.DEVICE_NAME) ?: Build.MODEL
  }

  private suspend fun advertise(advertiser: BluetoothLeAdvertiser, wanted: Advertisement) {
    val settings = AdvertiseSettings.Builder()
      .setAdvertiseMode(if (wanted.lowPower) ADVERTISE_MODE_LOW_POWER else ADVERTISE_MODE_BALANCED)
      .setTxPowerLevel(if (wanted.highTxPower) ADVERTISE_TX_POWER_HIGH else ADVERTISE_TX_POWER_MEDIUM)
      .setConnectable(wanted.connectable)
      .setTimeout(0)
      .build()
    val data = AdvertiseData.Builder()
      .setIncludeDeviceName(true)
      .setIncludeTxPowerLevel(wanted.includeTxPower)
    for (uuid in wanted.serviceUuids) data.addServiceUuid(ParcelUuid.fromString(uuid))

    withTimeoutOrNull(BEGIN_MS) {
      suspendCancellableCoroutine<Unit> { begun ->
        val callback = object : AdvertiseCallback() {
          override fun onStartSuccess(settingsInEffect: AdvertiseSettings?) = begun.resume(Unit)
          override fun onStartFailure(errorCode: Int) =
            begun.resumeWithException(CodedException("Error on advertising, code $errorCode"))
        }
        running = Pair(advertiser, callback)
        advertiser.startAdvertising(settings, data.build(), callback)
      }
    } ?: throw CodedException("The phone did not begin to advertise.")
  }

  companion object {
    private var only: NamedAdvertiser? = null

    /** One for the process: JavaScript may start anew while the phone advertises. */
    @Synchronized
    fun of(context: Context) = only ?: NamedAdvertiser(context.applicationContext).also { only = it }
  }
}
