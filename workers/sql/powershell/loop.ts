import { APPLICATION_NAME } from '../driver.ts';

/**
 * Answers each line of JSON with one. It travels as one argument, so it is joined into one line and has no
 * double quotes; whatever comes from outside reaches it as data.
 */
export const POWERSHELL_LOOP = String.raw`
$ErrorActionPreference = 'Stop';
Add-Type -AssemblyName System.Data;
$utf8 = New-Object System.Text.UTF8Encoding($false);
$requests = New-Object System.IO.StreamReader([Console]::OpenStandardInput(), $utf8);
$answers = New-Object System.IO.StreamWriter([Console]::OpenStandardOutput(), $utf8);
$invariant = [System.Globalization.CultureInfo]::InvariantCulture;
[System.Threading.Thread]::CurrentThread.CurrentCulture = $invariant;
$connection = $null;

function Send-Answer($answer) {
  $json = ConvertTo-Json -InputObject $answer -Compress -Depth 6;
  $answers.WriteLine([regex]::Replace($json, '[^\x00-\x7F]', { param($m) '\u' + ([int][char]$m.Value).ToString('x4') }));
  $answers.Flush()
};

function Get-Cell($value) {
  if ($null -eq $value -or $value -is [DBNull]) { return $null };
  if ($value -is [string] -or $value -is [bool] -or $value -is [byte] -or $value -is [int16] -or $value -is [int32] -or $value -is [int64]) { return $value };
  if ($value -is [datetime]) { return $value.ToString('yyyy-MM-ddTHH:mm:ss.fff', $invariant) };
  if ($value -is [datetimeoffset]) { return $value.ToString('o', $invariant) };
  if ($value -is [byte[]]) { return '0x' + (($value | Select-Object -First 16 | ForEach-Object { $_.ToString('x2') }) -join '') };
  return [Convert]::ToString($value, $invariant)
};

while ($null -ne ($line = $requests.ReadLine())) {
  try {
    $request = ConvertFrom-Json -InputObject $line;
    $rows = New-Object System.Collections.ArrayList;
    if ($request.op -eq 'open') {
      $settings = New-Object System.Data.SqlClient.SqlConnectionStringBuilder;
      $settings['Data Source'] = [string]$request.server;
      if ($request.database) { $settings['Initial Catalog'] = [string]$request.database };
      $settings['Integrated Security'] = $true;
      $settings['Application Name'] = '${APPLICATION_NAME}';
      $settings['ApplicationIntent'] = 'ReadOnly';
      $settings['Encrypt'] = [bool]$request.encrypt;
      $settings['TrustServerCertificate'] = [bool]$request.trustCert;
      $settings['Connect Timeout'] = [int]$request.connectTimeout;
      $connection = New-Object System.Data.SqlClient.SqlConnection($settings.ToString());
      $connection.Open()
    } elseif ($request.op -eq 'close') {
      if ($null -ne $connection) { $connection.Close() }
    } else {
      $command = $connection.CreateCommand();
      $command.CommandText = [string]$request.sql;
      $command.CommandTimeout = [int]$request.timeout;
      foreach ($parameter in $request.params.PSObject.Properties) {
        $value = $parameter.Value;
        if ($null -eq $value) { $value = [DBNull]::Value };
        [void]$command.Parameters.AddWithValue('@' + $parameter.Name, $value)
      };
      $reader = $command.ExecuteReader();
      try {
        do {
          $rows.Clear();
          while ($reader.Read()) {
            if ($rows.Count -ge $request.maxRows) { continue };
            $row = [ordered]@{};
            for ($i = 0; $i -lt $reader.FieldCount; $i++) {
              $name = $reader.GetName($i);
              if (-not $name) { $name = 'c' + $i };
              $row[$name] = Get-Cell ($reader.GetValue($i))
            };
            [void]$rows.Add($row)
          }
        } while ($reader.NextResult())
      } finally { $reader.Close() }
    };
    Send-Answer @{ ok = $true; rows = $rows.ToArray() };
    if ($request.op -eq 'close') { break }
  } catch {
    $failure = $_.Exception;
    $number = 0;
    while ($true) {
      if ($failure -is [System.Data.SqlClient.SqlException]) { $number = $failure.Number };
      if ($null -eq $failure.InnerException) { break };
      $failure = $failure.InnerException
    };
    Send-Answer @{ ok = $false; message = $failure.Message; number = $number }
  }
}`
  .replace(/\s*\n\s*/g, ' ')
  .trim();
