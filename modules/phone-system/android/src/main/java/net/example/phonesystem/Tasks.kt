package net.example.phonesystem

import android.content.Context
import android.os.PowerManager
import android.os.PowerManager.PARTIAL_WAKE_LOCK
import com.facebook.react.bridge.Arguments
import com.facebook.react.bridge.ReactContext
import com.facebook.react.jstasks.HeadlessJsTaskConfig
import com.facebook.react.jstasks.HeadlessJsTaskContext

/**
 * During a task the timers of JavaScript run though another app is in front, and the phone stays awake though its screen is
 * off. Nothing else is done here: JavaScript knows the task by its name, and ends it.
 *
 * To be used on the main thread.
 */
internal class Tasks(private val context: ReactContext) {
  private val running = HeadlessJsTaskContext.getInstance(context)
  private val power = context.getSystemService(Context.POWER_SERVICE) as PowerManager
  private val locks = mutableMapOf<Int, PowerManager.WakeLock>()

  fun begin(name: String, ms: Long): Int {
    val id = running.startTask(HeadlessJsTaskConfig(name, Arguments.createMap(), ms, true))
    locks[id] = power.newWakeLock(PARTIAL_WAKE_LOCK, "${context.packageName}:$name").apply { acquire(ms) }
    return id
  }

  fun end(id: Int) {
    running.finishTask(id)
    // It may have come to its end by itself.
    locks.remove(id)?.run { if (isHeld) release() }
  }
}
