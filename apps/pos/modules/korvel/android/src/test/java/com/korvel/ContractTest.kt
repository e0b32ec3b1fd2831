package com.korvel

import com.korvel.display.CustomerDisplayModule
import com.korvel.printing.PrinterModule
import com.korvel.updates.UpdaterModule
import expo.modules.kotlin.functions.AnyFunction
import expo.modules.kotlin.modules.Module
import java.io.File
import kotlin.test.Test
import kotlin.test.assertEquals

/** The app's code, seen from the module's folder. */
private const val APP = "../../.."

/** What a TypeScript interface has, each with the number of its parameters. */
private fun expected(file: String, type: String): Map<String, Int> {
  val members = File(APP, file).readText().substringAfter("interface $type {").substringBefore("\n}")
  return Regex("""^  (\w+)\??\((.*)\): Promise<""", RegexOption.MULTILINE).findAll(members)
    .associate { it.groupValues[1] to it.groupValues[2].split(", ").count(String::isNotEmpty) }
}

/** Expo keeps them to itself. */
private val parameters = AnyFunction::class.java.getDeclaredField("desiredArgsTypes").apply { isAccessible = true }

private fun offered(module: Module) =
  module.definition().asyncFunctions.filterKeys { it !in setOf("startObserving", "stopObserving") }
    .mapValues { (_, operation) -> (parameters.get(operation) as Array<*>).size }

class ContractTest {
  @Test fun `each module has exactly the operations that the app may call`() {
    val interfaces = mapOf(
      PrinterModule() to expected("printing/data/printers/nativePrinter.ts", "KorvelUsbPrinter"),
      UpdaterModule() to expected("settings/data/updates/apkUpdater.ts", "ApkUpdaterModule"),
      CustomerDisplayModule() to expected("order/data/customerDisplayFeed.ts", "CustomerDisplayModule"),
    )
    for ((module, operations) in interfaces) assertEquals(operations.toSortedMap(), offered(module).toSortedMap())
  }
}
